import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A titled part of the inspector, which the user folds open and shut.
ColumnLayout {
    id: section

    required property string title
    property bool expanded: true
    default property alias contents: body.data

    Layout.fillWidth: true
    spacing: 9

    Rectangle {
        Layout.fillWidth: true
        implicitHeight: 1
        color: PeloraTheme.border
    }
    PlainButton {
        Layout.fillWidth: true
        symbol: section.expanded ? "chevron.down" : "chevron.right"
        symbolColor: PeloraTheme.secondary
        text: section.title
        font.family: PeloraTheme.body.family
        font.pixelSize: 11
        font.weight: Font.Medium
        Accessible.role: Accessible.Heading
        Accessible.checked: section.expanded
        onClicked: section.expanded = !section.expanded
    }
    ColumnLayout {
        id: body

        Layout.fillWidth: true
        visible: section.expanded
        spacing: 8
    }
}
