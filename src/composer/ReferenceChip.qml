import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Composer

// One image attached to the prompt.
Rectangle {
    id: chip

    required property ReferenceChips view
    required property var assetID
    required property url thumbnail
    required property string title
    required property string detail
    required property bool marked

    signal namingAsked

    implicitWidth: row.width + 10
    implicitHeight: 38
    radius: 4
    color: PeloraTheme.selection

    Row {
        id: row

        x: 5
        y: 5
        height: 28
        spacing: 7

        AssetThumbnail {
            width: 32
            height: 28
            url: chip.thumbnail
            type: "image"
            fit: true
            clear: true
        }
        T.AbstractButton {
            id: name

            anchors.verticalCenter: parent.verticalCenter
            implicitWidth: Math.min(160, implicitContentWidth)
            implicitHeight: implicitContentHeight
            opacity: down ? 0.6 : 1
            focusPolicy: Qt.TabFocus
            Accessible.name: chip.title + ", " + chip.detail
            Tip.text: "Edit reference name and role"
            Keys.onReturnPressed: clicked()
            onClicked: chip.namingAsked()

            contentItem: Column {
                spacing: 1

                Text {
                    width: Math.min(160, implicitWidth)
                    text: chip.title
                    textFormat: Text.PlainText
                    elide: Text.ElideRight
                    font.family: PeloraTheme.subheadline.family
                    font.pixelSize: 11
                    font.weight: Font.Medium
                    color: PeloraTheme.text
                }
                Text {
                    width: Math.min(160, implicitWidth)
                    text: chip.detail
                    textFormat: Text.PlainText
                    elide: Text.ElideRight
                    font: PeloraTheme.subheadline
                    color: chip.marked ? PeloraTheme.rose : PeloraTheme.secondary
                }
            }

            FocusRing { visible: name.activeFocus }
        }
        SymbolButton {
            id: more

            anchors.verticalCenter: parent.verticalCenter
            side: 22
            symbol: "ellipsis"
            tip: "More for " + chip.title
            onClicked: menu.openUnder(more, chip.view.menu(chip.assetID))

            ChoiceMenu { id: menu }
        }
    }
}
