import QtQuick
import Pelora.Ui

// As large as its one item, which scrolls where there is less room.
UprightFlickable {
    id: view

    default property Item item
    property real gutter: 0 // room beside the item for the scroll bar

    implicitWidth: (item?.implicitWidth ?? 0) + gutter
    implicitHeight: item?.implicitHeight ?? 0
    contentHeight: implicitHeight
    interactive: contentHeight > height
    clip: interactive

    Binding { target: view.item; property: "parent"; value: view.contentItem }
    // Restored, the width would be worked out for what Qt 6.8 has just deleted.
    Binding { target: view.item; property: "width"; value: view.width - view.gutter; restoreMode: Binding.RestoreNone }
}
