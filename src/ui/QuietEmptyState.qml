import QtQuick
import Pelora.Ui

// What a list or grid says while it is empty, in the middle of its space.
Item {
    id: state

    required property string title
    required property string message
    property bool rose: false
    property real widest: 300 // how wide the message gets before it takes another line

    implicitWidth: column.implicitWidth + 48
    implicitHeight: column.implicitHeight + 48

    Column {
        id: column

        anchors.centerIn: parent
        spacing: 10

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: state.rose
            width: 28
            height: 45

            RoseMark {
                width: 28
                height: 40
            }
        }
        PeloraText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: state.title
            font.pixelSize: 17
            font.weight: Font.Medium
        }
        PeloraText {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, state.widest)
            text: state.message
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }
}
