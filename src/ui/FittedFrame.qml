import QtQuick

// The largest area of a shape in the middle of its parent.
Item {
    required property real aspect // width by height

    anchors.centerIn: parent
    width: Math.min(parent.width, parent.height * aspect)
    height: Math.min(parent.height, parent.width / aspect)
}
