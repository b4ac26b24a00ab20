import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// What the item was made from, and what was made from it.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
