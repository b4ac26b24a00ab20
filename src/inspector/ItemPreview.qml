import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// The picture, clip or sound, small, with what is missing of it and what it cost to make.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
