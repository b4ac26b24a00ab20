import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// What can be made from the item.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
