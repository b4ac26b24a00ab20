import QtQuick
import Pelora.Ui
import Pelora.Inspector

// What the inspector shows of one thing: its kind, and below that the sections, which scroll.
Item {
    id: page

    property alias kind: header.kind
    readonly property real room: width - 28 // for each section
    default property alias sections: sections.data

    InspectorHeader {
        id: header

        width: parent.width
    }
    UprightFlickable {
        anchors.fill: parent
        anchors.topMargin: header.height
        contentHeight: sections.height + 14

        // A layout inside of layouts loses track of texts that wrap, so only what a section holds is one.
        Column {
            id: sections

            x: 14
            width: page.room
            spacing: 14
        }
    }
}
