import QtQuick
import QtQuick.Layouts
import Pelora.Inspector

// The item's name, status, rating, facts and notes.
ColumnLayout {
    required property Inspector inspector

    Layout.fillWidth: true
}
