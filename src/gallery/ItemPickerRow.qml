import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery

// An item to pick, with the number that it gets.
T.CheckBox {
    id: row

    required property ItemPicker picker
    required property pickerRow item
    readonly property bool picked: item.place > 0

    padding: 8
    focusPolicy: Qt.NoFocus
    text: item.name
    checked: picked
    nextCheckState: () => checkState // the picker decides
    Accessible.name: item.name
    Accessible.description: item.detail
    // They press the sheet's button, also while that waits for a choice.
    Keys.onReturnPressed: {}
    Keys.onEnterPressed: {}
    onClicked: picker.pick(item.id)
    onDoubleClicked: { } // or the second click would take the choice back

    contentItem: RowLayout {
        spacing: 10

        SymbolButton {
            visible: row.item.mediaType === "audio"
            side: 18
            symbol: row.item.playing ? "stop.fill" : "play.fill"
            tip: row.item.playing ? "Stop" : "Listen"
            onClicked: row.picker.toggle(row.item.id)
        }
        AssetThumbnail {
            Layout.preferredWidth: 72
            Layout.preferredHeight: 42
            url: row.item.thumbnail
            type: row.item.mediaType
            topRadius: 4
            bottomRadius: 4
        }
        ColumnLayout {
            spacing: 2

            PeloraText {
                Layout.fillWidth: true
                text: row.item.name
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignLeft
                font.pixelSize: 12
                font.weight: Font.Medium
            }
            PeloraText {
                Layout.fillWidth: true
                text: row.item.detail
                elide: Text.ElideRight
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
        }
        Rectangle {
            Layout.preferredWidth: 22
            Layout.preferredHeight: 22
            radius: 11
            color: row.picked ? PeloraTheme.rose : "transparent"
            border.width: row.picked ? 0 : 1.5
            border.color: Qt.alpha(PeloraTheme.secondary, 0.5)
            Tip.text: row.item.tip

            Text {
                anchors.centerIn: parent
                visible: row.picked
                text: row.item.place
                font.family: PeloraTheme.figures
                font.pixelSize: 11
                font.weight: Font.Bold
                color: "white"
            }
        }
    }
    background: Rectangle {
        radius: 4
        color: row.picked ? PeloraTheme.selection : PeloraTheme.sidebar
        border.width: hover.inside && !row.picked ? 1 : 0
        border.color: Qt.alpha(PeloraTheme.rose, 0.5)

        FocusRing {
            anchors.margins: 0
            visible: row.activeFocus // which only keys bring here
        }
    }

    QuietHover { id: hover }
}
