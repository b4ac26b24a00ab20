import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Audio

// Why a paid tool wouldn't take what the sheet asks for, or that the credits won't do.
PeloraText {
    required property PaidToolSheet sheet

    Layout.fillWidth: true
    visible: text
    text: sheet.refusal || sheet.shortfall
    wrapMode: Text.Wrap
    color: PeloraTheme.warning
    Accessible.role: Accessible.Notification
}
