import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio

// Why a paid tool wouldn't take what the sheet asks for.
PeloraText {
    required property PaidToolSheet sheet

    Layout.fillWidth: true
    visible: text
    text: sheet.refusal
    wrapMode: Text.Wrap
    color: PeloraTheme.warning
    Accessible.role: Accessible.Notification
}
