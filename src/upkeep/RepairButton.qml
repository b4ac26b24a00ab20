import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// Mends something, if there is anything to mend.
PeloraButton {
    property var repair // Choice

    Layout.topMargin: 2
    visible: text
    text: repair?.title ?? ""
    enabled: repair?.enabled ?? false
    onClicked: repair.choose()
}
