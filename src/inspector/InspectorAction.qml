import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A button of the inspector. Two of them share a row of a `TwoColumns`.
PeloraButton {
    Layout.fillWidth: true
    Layout.preferredWidth: 1
    implicitHeight: 30
    horizontalPadding: 8
    font.pixelSize: 11
}
