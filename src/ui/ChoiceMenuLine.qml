import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// Between groups of a menu.
T.MenuSeparator {
    implicitHeight: 9
    horizontalPadding: 8
    verticalPadding: 4

    contentItem: Rectangle {
        implicitHeight: 1
        color: PeloraTheme.border
    }
}
