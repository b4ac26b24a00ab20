import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// What a tip looks like. TipWatch shows it below its item, the parent.
T.ToolTip {
    id: tip

    x: (parent.width - width) / 2
    y: parent.height + 6
    margins: 6
    horizontalPadding: 8
    verticalPadding: 5
    implicitWidth: Math.min(320, implicitContentWidth + leftPadding + rightPadding)
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    closePolicy: T.Popup.NoAutoClose
    visible: true

    contentItem: Text {
        text: tip.text
        textFormat: Text.PlainText
        wrapMode: Text.Wrap
        font: PeloraTheme.subheadline
        color: PeloraTheme.text
    }
    background: PeloraPresented { radius: 5 }
    enter: Transition {
        NumberAnimation { property: "opacity"; from: 0; to: 1; duration: 100 }
    }
}
