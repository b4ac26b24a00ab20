import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.References

// One saved reference in a browser.
Item {
    id: card

    required property SavedReferenceBrowserViewModel view
    required property savedReferenceItem item
    property bool ringed: false // it has the keyboard

    signal pressed

    component Detail: PeloraText {
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }

    implicitHeight: column.implicitHeight + 2
    Accessible.role: Accessible.ListItem
    Accessible.name: item.name
    Accessible.focusable: true
    Accessible.focused: ringed
    Tip.text: "Double-click to edit"

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: PeloraTheme.window
        border.color: PeloraTheme.border
    }
    DragSurface {
        anchors.fill: parent
        onPressed: {
            card.view.focus(card.item.id);
            card.pressed();
        }
        onDoubleClicked: card.view.edit(card.item.id)
        onMenuAsked: menu.openAtPointer(card.view.menu(card.item.id))

        ChoiceMenu { id: menu }
    }
    ColumnLayout {
        id: column

        x: 1
        y: 1
        width: parent.width - 2
        spacing: 0

        ThumbnailMosaic {
            Layout.fillWidth: true
            Layout.preferredHeight: 104
            urls: card.item.pictures
            fitOne: true
            fitMany: false
            gap: 3

            Rectangle {
                x: 6
                y: 6
                width: badge.implicitWidth + 12
                height: badge.implicitHeight + 4
                radius: height / 2
                visible: badge.text
                color: Qt.rgba(0, 0, 0, 0.6)

                PeloraText {
                    id: badge

                    anchors.centerIn: parent
                    text: card.item.badge
                    font.pixelSize: 10
                    font.weight: Font.DemiBold
                    color: "white"
                }
            }
        }
        RowLayout {
            Layout.fillWidth: true
            Layout.leftMargin: 10
            Layout.rightMargin: 10
            Layout.topMargin: 8
            spacing: 4

            PeloraText {
                Layout.fillWidth: true
                text: card.item.name
                elide: Text.ElideRight
                font.pixelSize: 12
                font.weight: Font.DemiBold
                Tip.text: truncated ? text : ""
            }
            PeloraButton {
                PeloraButtonStyle.controlSize: PeloraButtonStyle.Mini
                text: "Attach"
                tip: "Attach to the composer as " + card.item.mention
                prominent: true
                enabled: card.item.pictures.length > 0
                focusPolicy: Qt.NoFocus
                onClicked: card.view.attach(card.item.id)
            }
        }
        RowLayout {
            Layout.fillWidth: true
            Layout.leftMargin: 10
            Layout.rightMargin: 6
            Layout.topMargin: 1
            Layout.bottomMargin: 4
            spacing: 4

            Detail {
                Layout.maximumWidth: implicitWidth + 1
                Layout.fillWidth: true
                text: card.item.mention
                elide: Text.ElideRight
                Tip.text: text + " · " + card.item.place
            }
            Detail {
                text: card.item.count
                Tip.text: card.item.mention + " · " + card.item.place
            }
            Item { Layout.fillWidth: true }
            SymbolButton {
                side: 22
                size: 11
                symbol: "pencil"
                symbolColor: PeloraTheme.secondary
                tip: "Edit reference"
                focusPolicy: Qt.NoFocus
                Accessible.name: "Edit " + card.item.name
                onClicked: card.view.edit(card.item.id)
            }
            SymbolButton {
                side: 22
                size: 11
                symbol: "trash"
                symbolColor: PeloraTheme.secondary
                tip: "Delete saved reference"
                focusPolicy: Qt.NoFocus
                Accessible.name: "Delete " + card.item.name
                onClicked: card.view.remove(card.item.id)
            }
        }
    }
    FocusRing {
        anchors.margins: 0
        visible: card.ringed
    }
}
