pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Markup

// Numbered boxes over a picture that is shown whole in the middle of the parent: where an edit should change it.
FittedFrame {
    id: overlay

    required property list<rect> boxes // in shares of the picture
    property real lineWidth: 2

    visible: aspect > 0
    Accessible.role: Accessible.Graphic
    Accessible.name: boxes.length + (boxes.length === 1 ? " marked area" : " marked areas")

    Repeater {
        model: overlay.boxes

        Rectangle {
            required property rect modelData
            required property int index

            x: modelData.x * overlay.width
            y: modelData.y * overlay.height
            width: modelData.width * overlay.width
            height: modelData.height * overlay.height
            color: "transparent"
            border.color: number.red
            border.width: overlay.lineWidth
            border.pixelAligned: false

            MarkNumber {
                id: number

                number: parent.index + 1
                small: overlay.lineWidth < 2
                radius: 3
            }
        }
    }
}
