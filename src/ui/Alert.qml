import QtQuick
import Pelora.Ui

// A message with its answers: `PeloraButton`s, the one for Return last. What has to be filled in before stands above them.
Sheet {
    id: alert

    property string title
    property string message
    property alias fields: fields.data
    default property alias buttons: row.data

    implicitWidth: Math.max(400, leftPadding + row.implicitWidth + rightPadding)

    Column {
        spacing: 8

        Text {
            width: parent.width
            text: alert.title
            textFormat: Text.PlainText
            wrapMode: Text.Wrap
            font: PeloraTheme.headline
            color: PeloraTheme.text
        }
        Text {
            width: parent.width
            visible: text
            text: alert.message
            textFormat: Text.PlainText
            wrapMode: Text.Wrap
            lineHeight: 1.15
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        Column {
            id: fields

            width: parent.width
            visible: children.length
            topPadding: 4
        }
        Row {
            id: row

            anchors.right: parent.right
            topPadding: 10
            spacing: 8
        }
    }
}
