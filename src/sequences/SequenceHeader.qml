import QtQuick
import Pelora.Ui
import Pelora.Sequences

// What stands above the preview: the name of the sequence, its length, and the way to a new clip. (A RowLayout would keep widths
// that it got while nothing was open.)
Item {
    id: header

    required property SequenceEditorViewModel view

    implicitHeight: PeloraButtonStyle.height

    PeloraText {
        id: title

        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(Math.ceil(implicitWidth), header.width - actions.width - pencil.width - 20)
        text: header.view.title
        elide: Text.ElideRight
        font.pixelSize: 15
        font.weight: Font.DemiBold
        Tip.text: truncated ? text : ""
        Accessible.role: Accessible.Heading
    }
    SymbolButton {
        id: pencil

        x: title.width + 10
        anchors.verticalCenter: parent.verticalCenter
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
    Row {
        id: actions

        anchors.right: parent.right
        spacing: 10

        PeloraText {
            anchors.verticalCenter: parent.verticalCenter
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
        Spinner {
            anchors.verticalCenter: parent.verticalCenter
            visible: header.view.producing
        }
        PeloraButton {
            prominent: true
            enabled: header.view.canProduce
            symbol: "film"
            text: header.view.produceTitle
            tip: header.view.produceTip
            onClicked: header.view.produce()
        }
    }
}
