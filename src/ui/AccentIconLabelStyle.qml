import QtQuick
import Pelora.Ui

// A symbol and a title side by side, in the middle of the item.
Item {
    id: label

    property string symbol
    property string text
    property font font: PeloraTheme.callout
    property color color: PeloraTheme.text
    property color symbolColor: PeloraTheme.rose

    implicitWidth: Math.ceil(title.implicitWidth + (picture.visible ? picture.width : 0)
        + (picture.visible && title.visible ? row.spacing : 0))
    implicitHeight: row.implicitHeight

    Row {
        id: row

        anchors.centerIn: parent
        spacing: 5

        Symbol {
            id: picture

            anchors.verticalCenter: parent.verticalCenter
            visible: label.symbol
            name: label.symbol
            size: label.font.pixelSize
            color: label.symbolColor
        }
        Text {
            id: title

            anchors.verticalCenter: parent.verticalCenter
            visible: label.text
            width: Math.min(implicitWidth, label.width - (picture.visible ? picture.width + row.spacing : 0))
            text: label.text
            textFormat: Text.PlainText
            elide: Text.ElideRight
            font: label.font
            color: label.color
        }
    }
}
