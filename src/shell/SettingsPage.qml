import QtQuick
import Pelora.Ui

// The frame of a tab in the settings: what it holds stands below each other, and scrolls where the window is too low.
UprightFlickable {
    id: page

    default property alias content: column.data
    readonly property int inset: 20

    contentHeight: column.height + 2 * inset

    Column {
        id: column

        x: page.inset
        y: page.inset
        width: page.width - 2 * page.inset
        spacing: 12
    }
}
