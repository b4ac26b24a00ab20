import QtQuick
import Pelora.Ui

// A message with its answers: `PeloraButton`s, the one for Return last.
Sheet {
    id: alert

    property string title
    property string message
    default property alias buttons: row.data

    implicitWidth: 400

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
        Row {
            id: row

            anchors.right: parent.right
            topPadding: 10
            spacing: 8
        }
    }
}
