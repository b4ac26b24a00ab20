import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// The images that the model was given.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
