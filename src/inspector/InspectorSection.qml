import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// A titled part of the inspector, which the user folds open and shut.
ColumnLayout {
    id: section

    required property string title
    property alias expanded: fold.expanded
    default property alias contents: fold.contents

    Layout.fillWidth: true
    spacing: 9

    Rectangle {
        Layout.fillWidth: true
        implicitHeight: 1
        color: PeloraTheme.border
    }
    InspectorFold {
        id: fold

        title: section.title
        expanded: true
        font.family: PeloraTheme.body.family
        font.pixelSize: 11
        font.weight: Font.Medium
    }
}
