import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Sequences

// What stands above the preview: the name of the sequence, its length, and the way to a new clip.
RowLayout {
    id: header

    required property SequenceEditorViewModel view

    spacing: 10

    PeloraText {
        Layout.fillWidth: true
        Layout.maximumWidth: Math.ceil(implicitWidth)
        text: header.view.title
        elide: Text.ElideRight
        font.pixelSize: 15
        font.weight: Font.DemiBold
        Tip.text: truncated ? text : ""
        Accessible.role: Accessible.Heading
    }
    SymbolButton {
        id: pencil

        symbol: "pencil"
        tip: "Rename"
        onClicked: naming.ask(header.view.title)

        NamePopover {
            id: naming

            title: "Rename Sequence"
            onSaved: name => {
                if (header.view.rename(name))
                    close();
            }
        }
    }
    Item { Layout.fillWidth: true }
    PeloraText {
        visible: text
        text: header.view.length
        font: PeloraTheme.tabular(PeloraTheme.callout)
        color: PeloraTheme.secondary
        Accessible.name: "Length " + text
    }
    PeloraButton {
        visible: header.view.hasResult
        text: header.view.resultTitle
        tip: header.view.resultTip
        onClicked: header.view.openResult()
    }
    Spinner { visible: header.view.producing }
    PeloraButton {
        prominent: true
        enabled: header.view.canProduce
        symbol: "film"
        text: header.view.produceTitle
        tip: header.view.produceTip
        onClicked: header.view.produce()
    }
}
