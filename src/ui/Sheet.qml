import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui

// A panel in the middle of the window that has to be answered before anything else. Escape closes it. Its title and buttons stay
// in place; its message and its one item scroll where there is too little room.
T.Popup {
    id: sheet

    property string title
    property string message
    property string failure // why the last thing that was asked of it didn't work
    default property Item item
    property alias buttons: trailing.data // at the right: Cancel first, the one for Return last
    property alias leadingButtons: leading.data // at the left

    parent: T.Overlay.overlay
    x: Math.round((parent.width - width) / 2)
    y: Math.round((parent.height - height) / 2)
    implicitWidth: Math.max(400, leftPadding + footer.implicitWidth + rightPadding)
    implicitHeight: topPadding + implicitContentHeight + bottomPadding
    width: Math.min(implicitWidth, parent.width - 48)
    height: Math.min(implicitHeight, parent.height - 48)
    padding: 24
    spacing: 16
    modal: true
    focus: true
    closePolicy: T.Popup.CloseOnEscape
    // A screen reader reads what gets the keyboard.
    onOpened: {
        if (contentItem.Window.activeFocusItem === contentItem.parent)
            contentItem.forceActiveFocus(Qt.PopupFocusReason);
    }
    onClosed: contentItem.focus = true // or the keyboard would begin where it was left the last time

    contentItem: ColumnLayout {
        spacing: sheet.spacing
        Accessible.role: Accessible.Dialog
        Accessible.name: sheet.title
        Accessible.description: sheet.message

        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: sheet.title
            wrapMode: Text.Wrap
            maximumLineCount: 3
            elide: Text.ElideRight
            font.pixelSize: 18
            font.weight: Font.Medium
            Accessible.role: Accessible.Heading
        }
        FittedFlickable {
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.rightMargin: -gutter
            gutter: 16

            Column {
                spacing: sheet.spacing

                PeloraText {
                    width: parent.width
                    visible: text
                    text: sheet.message
                    wrapMode: Text.Wrap
                    lineHeight: 1.15
                    color: PeloraTheme.secondary
                }
                Item {
                    id: body

                    width: parent.width
                    height: sheet.item?.height ?? 0

                    Binding { target: sheet.item; property: "parent"; value: body }
                    // As in FittedFlickable
                    Binding { target: sheet.item; property: "width"; value: body.width; restoreMode: Binding.RestoreNone }
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: sheet.failure
            wrapMode: Text.Wrap
            color: PeloraTheme.destructive
            Accessible.role: Accessible.Notification
        }
        RowLayout {
            id: footer

            visible: leading.children.length + trailing.children.length
            spacing: 0

            Row {
                id: leading

                spacing: 8
                rightPadding: children.length ? 8 : 0
            }
            Item { Layout.fillWidth: true }
            Row {
                id: trailing

                spacing: 8
            }
        }
    }
    background: PeloraPresented { radius: 10 }
    T.Overlay.modal: Rectangle {
        color: Qt.rgba(0, 0, 0, PeloraTheme.dark ? 0.5 : 0.28)

        Behavior on opacity {
            NumberAnimation { duration: 140 }
        }
    }
    enter: Transition {
        ParallelAnimation {
            NumberAnimation { property: "opacity"; from: 0; to: 1; duration: 140 }
            NumberAnimation { property: "scale"; from: 0.97; to: 1; duration: 140; easing.type: Easing.OutQuad }
        }
    }
    exit: Transition {
        NumberAnimation { property: "opacity"; from: 1; to: 0; duration: 100 }
    }
}
