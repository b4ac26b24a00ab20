import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Audio

// What every sheet for a paid tool has: the length and the price, and the button that orders.
ToolSheetView {
    id: sheet

    required property PaidToolSheet paidTool
    required property string orderText
    property bool orderable: true

    tool: paidTool
    failure: paidTool.error || paidTool.improvement.error
    leadingButtons: CreditText {
        anchors.verticalCenter: parent?.verticalCenter
        plain: sheet.orderable ? sheet.paidTool.summary : ""
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
    buttons: PeloraButton {
        visible: sheet.orderable
        text: sheet.orderText
        prominent: true
        shortcut: "Return"
        enabled: sheet.paidTool.ready
        onClicked: sheet.paidTool.order()
    }
}
