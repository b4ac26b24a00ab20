import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// The item's file.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
