import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// How the item was made.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
