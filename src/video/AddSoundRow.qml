import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Video

// A sound to lay under a clip.
T.RadioButton {
    id: row

    required property AddSoundViewModel view
    required property var assetID
    required property string name
    required property string place
    required property url thumbnail
    required property bool chosen
    required property bool playing

    padding: 8
    focusPolicy: Qt.NoFocus
    text: name
    autoExclusive: false
    checkable: false
    checked: chosen
    Accessible.name: name
    Accessible.description: place
    Accessible.checked: checked
    Tip.text: hover.inside && label.truncated ? name : ""
    // They press the sheet's button, also while that waits for a choice.
    Keys.onReturnPressed: {}
    Keys.onEnterPressed: {}
    onClicked: view.choose(assetID)

    contentItem: RowLayout {
        spacing: 10

        SymbolButton {
            side: 18
            symbol: row.playing ? "stop.fill" : "play.fill"
            tip: row.playing ? "Stop" : "Listen"
            onClicked: row.view.listen(row.assetID)
        }
        AssetThumbnail {
            Layout.preferredWidth: 72
            Layout.preferredHeight: 40
            url: row.thumbnail
            type: "audio"
            topRadius: 4
            bottomRadius: 4
        }
        ColumnLayout {
            spacing: 2

            PeloraText {
                id: label

                Layout.fillWidth: true
                text: row.name
                elide: Text.ElideMiddle
                font.pixelSize: 12
                font.weight: Font.Medium
            }
            PeloraText {
                Layout.fillWidth: true
                text: row.place
                elide: Text.ElideRight
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
        }
        Symbol {
            visible: row.chosen
            name: "checkmark.circle.fill"
            size: 16
            color: PeloraTheme.rose
        }
    }
    background: Rectangle {
        radius: 4
        color: row.chosen ? PeloraTheme.selection : PeloraTheme.sidebar
        border.width: hover.inside && !row.chosen ? 1 : 0
        border.color: Qt.alpha(PeloraTheme.rose, 0.5)

        FocusRing {
            anchors.margins: 0
            visible: row.activeFocus // which only keys bring here
        }
    }

    QuietHover { id: hover }
}
