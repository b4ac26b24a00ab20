import QtQuick
import QtQuick.Layouts

// Buttons side by side, each half as wide as the inspector. A lone last one stays at the left.
Grid {
    readonly property real half: Math.max(0, (width - spacing) / 2) // or Qt 6.8 lays out a closed inspector for ever

    Layout.fillWidth: true
    columns: 2
    spacing: 6
}
