import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A field for text of many lines, which scrolls when it is longer than the field.
PeloraFieldStyle {
    id: field

    property alias text: area.text
    property alias placeholderText: area.placeholderText
    property alias font: area.font
    property alias readOnly: area.readOnly
    readonly property alias area: area

    implicitWidth: 280
    implicitHeight: 84
    opacity: enabled ? 1 : 0.5

    Flickable {
        id: view

        anchors.fill: parent
        anchors.margins: 1
        contentHeight: area.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        T.ScrollBar.vertical: PeloraScrollBar { }

        PlainTextArea {
            id: area

            view: view
            leftPadding: 6
            rightPadding: 10
            topPadding: 4
            bottomPadding: 4
            font: PeloraTheme.body
            Accessible.name: placeholderText
        }
    }
}
