import QtQuick
import Pelora.Ui

// The face of a field for text.
Rectangle {
    radius: 4
    color: PeloraTheme.control
    border.color: PeloraTheme.controlBorder
}
