import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A titled part of the inspector, which the user folds open and shut.
Column {
    id: section

    required property string title
    property alias expanded: fold.expanded
    default property alias contents: fold.contents

    Layout.fillWidth: true
    spacing: 9

    Rectangle {
        width: parent.width
        height: 1
        color: PeloraTheme.border
    }
    Fold {
        id: fold

        width: parent.width
        title: section.title
        expanded: true
        font.family: PeloraTheme.body.family
        font.pixelSize: 11
        font.weight: Font.Medium
    }
}
