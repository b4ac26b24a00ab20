import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Inspector

// An item of the generation history, or the place of one that was deleted for good.
T.AbstractButton {
    id: line

    required property LineageViewModel view
    required property int index
    required property var row // LineageItem
    readonly property bool opened: row.there && row.id === view.opened
    readonly property bool inspected: row.there && row.id === view.inspected

    implicitHeight: 58
    leftPadding: 12 + Math.min(row.depth, 8) * 18
    rightPadding: 8
    enabled: row.there
    focusPolicy: Qt.StrongFocus // Return opens the row that was clicked last
    text: row.there ? row.name : "Deleted"
    Accessible.name: text
    Accessible.description: (inspected ? "Inspected, " : "") + row.detail
    onClicked: view.inspect(row.id)
    onDoubleClicked: view.open(row.id)
    Keys.onReturnPressed: view.open(row.id)
    Keys.onEnterPressed: view.open(row.id)
    Keys.onPressed: event => {
        ListView.view.currentIndex = index; // the arrow keys go on from here
        event.accepted = false;
    }

    component Badge: PeloraText {
        property color outline: PeloraTheme.border

        padding: 2
        leftPadding: 5
        rightPadding: 5
        font.family: PeloraTheme.body.family
        font.pixelSize: 9
        font.weight: Font.DemiBold
        font.letterSpacing: 0.6
        color: PeloraTheme.secondary

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: 3
            color: "transparent"
            border.color: parent.outline
        }
    }

    contentItem: RowLayout {
        spacing: 12

        Symbol {
            visible: line.row.depth > 0
            name: "arrow.turn.down.right"
            color: PeloraTheme.secondary
        }
        Item {
            Layout.preferredWidth: 62
            Layout.preferredHeight: 48

            AssetThumbnail {
                anchors.fill: parent
                visible: line.row.there
                opacity: line.row.trashed ? 0.45 : 1
                url: line.row.thumbnail
                type: line.row.type
                topRadius: 4
                bottomRadius: 4
            }
            Rectangle {
                anchors.fill: parent
                visible: line.opened || !line.row.there
                radius: 4
                color: line.row.there ? "transparent" : PeloraTheme.sidebar
                border.width: line.opened ? 2 : 0
                border.color: PeloraTheme.rose
            }
            Symbol {
                anchors.centerIn: parent
                visible: !line.row.there
                name: "trash.slash"
                size: 16
                color: PeloraTheme.secondary
            }
        }
        ColumnLayout {
            Layout.fillWidth: true
            spacing: 2

            PeloraText {
                Layout.fillWidth: true
                text: line.text
                elide: Text.ElideMiddle
                font.family: PeloraTheme.body.family
                font.pixelSize: PeloraTheme.body.pixelSize
                font.weight: line.inspected ? Font.DemiBold : Font.Normal
                color: line.row.there ? PeloraTheme.text : PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: line.row.detail
                elide: Text.ElideRight
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: line.row.prompt
                elide: Text.ElideRight
                color: PeloraTheme.secondary
            }
        }
        Badge {
            visible: line.row.trashed
            text: "IN TRASH"
            Tip.text: "This item is in Trash."
        }
        Badge {
            visible: line.opened
            text: "OPENED FROM"
            color: PeloraTheme.rose
            outline: Qt.alpha(PeloraTheme.rose, 0.5)
            Tip.text: "The image this lineage was opened from"
        }
        PeloraText {
            visible: line.inspected
            text: "Inspected"
            font.family: PeloraTheme.callout.family
            font.pixelSize: PeloraTheme.callout.pixelSize
            font.weight: Font.Medium
            color: PeloraTheme.rose
        }
    }
    background: Rectangle {
        radius: 4
        color: line.inspected ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, hover.inside && line.enabled ? 0.05 : 0)
        border.width: line.opened ? 1.5 : 0
        border.color: Qt.alpha(PeloraTheme.rose, 0.7)

        Rectangle {
            visible: line.inspected
            y: 6
            width: 3
            height: parent.height - 12
            radius: 1.5
            color: PeloraTheme.rose
        }
        FocusRing { visible: line.visualFocus || line.activeFocus && Keyboard.tabbed }
    }

    QuietHover { id: hover }
    Tip.text: row.there ? "" : "This item was deleted for good. Its place is kept so the items made from it stay connected."
}
