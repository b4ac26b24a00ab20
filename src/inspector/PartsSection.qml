import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// The parts into which a sound was separated.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
