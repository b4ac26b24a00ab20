import QtQuick.Layouts

// Buttons side by side, each half as wide as the inspector. A lone last one stays at the left.
GridLayout {
    Layout.fillWidth: true
    columns: 2
    columnSpacing: 6
    rowSpacing: 6
}
