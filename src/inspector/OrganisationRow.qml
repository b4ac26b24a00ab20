import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// What can be done with the item in the library.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
