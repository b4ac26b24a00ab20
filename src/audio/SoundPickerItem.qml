import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Audio

// A sound to choose for a join.
T.AbstractButton {
    id: item

    required property JoinSoundsViewModel view
    required property soundChoice sound
    readonly property bool chosen: sound.place > 0

    padding: 8
    focusPolicy: Qt.NoFocus
    text: sound.name
    Accessible.role: Accessible.CheckBox
    Accessible.name: sound.name
    Accessible.description: sound.detail
    Accessible.checkable: true
    Accessible.checked: chosen
    onClicked: view.picker.pick(sound.id)

    contentItem: RowLayout {
        spacing: 10

        SymbolButton {
            side: 18
            symbol: item.sound.playing ? "stop.fill" : "play.fill"
            tip: item.sound.playing ? "Stop" : "Listen"
            onClicked: item.view.toggle(item.sound.id)
        }
        AssetThumbnail {
            Layout.preferredWidth: 72
            Layout.preferredHeight: 40
            url: item.sound.thumbnail
            type: "audio"
            topRadius: 4
            bottomRadius: 4
        }
        ColumnLayout {
            spacing: 2

            PeloraText {
                Layout.fillWidth: true
                text: item.sound.name
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
                font.pixelSize: 12
                font.weight: Font.Medium
            }
            PeloraText {
                Layout.fillWidth: true
                text: item.sound.detail
                elide: Text.ElideRight
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
        }
        Rectangle {
            Layout.preferredWidth: 22
            Layout.preferredHeight: 22
            radius: 11
            color: item.chosen ? PeloraTheme.rose : "transparent"
            border.width: item.chosen ? 0 : 1.5
            border.color: Qt.alpha(PeloraTheme.secondary, 0.5)
            Tip.text: item.sound.tip

            Text {
                anchors.centerIn: parent
                visible: item.chosen
                text: item.sound.place
                font.family: PeloraTheme.figures
                font.pixelSize: 11
                font.weight: Font.Bold
                color: "white"
            }
        }
    }
    background: Rectangle {
        radius: 4
        color: item.chosen ? PeloraTheme.selection : PeloraTheme.sidebar
        border.width: hover.inside && !item.chosen ? 1 : 0
        border.color: Qt.alpha(PeloraTheme.rose, 0.5)

        FocusRing {
            anchors.margins: 0
            visible: item.activeFocus // which only keys bring here
        }
    }

    QuietHover { id: hover }
}
