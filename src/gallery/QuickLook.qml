import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery

// One item before everything else, until Space, Escape or a click beside it.
Sheet {
    id: look

    required property ItemDialogsViewModel dialogs
    readonly property size pixels: dialogs.preview.pixels
    readonly property size room: Qt.size(parent.width - 120, parent.height - 130)
    // No larger than it is.
    readonly property real share: Math.min(1, room.width / pixels.width, room.height / pixels.height)

    implicitWidth: leftPadding + implicitContentWidth + rightPadding
    padding: 10
    visible: dialogs.preview.there
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
    onClosed: {
        if (dialogs.preview.there)
            dialogs.closePreview();
    }

    contentItem: ColumnLayout {
        spacing: 8
        Accessible.role: Accessible.Dialog
        Accessible.name: look.dialogs.preview.name

        RowLayout {
            Layout.leftMargin: 4
            Layout.rightMargin: 4
            spacing: 12

            Text {
                Layout.fillWidth: true
                text: look.dialogs.preview.name
                textFormat: Text.PlainText
                elide: Text.ElideMiddle
                horizontalAlignment: Text.AlignLeft
                font: PeloraTheme.headline
                color: PeloraTheme.text
            }
            SymbolButton {
                Layout.margins: -4
                symbol: "xmark"
                tip: "Close"
                onClicked: look.dialogs.closePreview()
            }
        }
        MediaPreview {
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredWidth: look.pixels.width > 0 ? Math.max(360, look.pixels.width * look.share) : 640 // a sound
            Layout.preferredHeight: look.pixels.height > 0 ? Math.max(240, look.pixels.height * look.share) : 384
            name: look.dialogs.preview.name
            url: look.dialogs.preview.url
            thumbnail: look.dialogs.preview.thumbnail
            type: look.dialogs.preview.type
            pixels: look.pixels
            large: true
            autoplay: true
        }
        Shortcut {
            sequence: "Space"
            enabled: look.visible
            onActivated: look.dialogs.closePreview()
        }
    }
}
