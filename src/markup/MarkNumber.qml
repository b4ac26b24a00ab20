import QtQuick

// The number of a marked area, as it stands in its corner and beside its note.
Rectangle {
    id: badge

    required property int number
    readonly property color red: Qt.rgba(0.93, 0.11, 0.14, 1) // the same as the model sees
    property bool small: false

    implicitWidth: small ? 13 : 20
    implicitHeight: implicitWidth
    radius: small ? 3 : 4
    color: red

    Text {
        anchors.centerIn: parent
        text: badge.number
        font.pixelSize: badge.small ? 8 : 11
        font.bold: true
        color: "white"
    }
}
