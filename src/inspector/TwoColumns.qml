import QtQuick
import QtQuick.Layouts

// Buttons side by side, each half as wide as the inspector. A lone last one stays at the left.
Grid {
    readonly property real half: (width - spacing) / 2

    Layout.fillWidth: true
    columns: 2
    spacing: 6
}
