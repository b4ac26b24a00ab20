pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Shell

// What the library window asks or tells the user. While the settings are open, it stands in the window that was used last.
Alert {
    id: alert

    required property Alerts alerts
    property bool ofSettings: false

    title: alerts.question.title
    message: alerts.question.message
    visible: alerts.asking && alerts.inSettings === ofSettings
    closePolicy: Alert.NoAutoClose // the next question may wait

    Repeater {
        model: alert.alerts.question.answers

        PeloraButton {
            required property int index
            required property var modelData

            text: modelData.title
            destructive: modelData.destructive
            prominent: index === alert.alerts.question.answerForReturn
            shortcut: prominent ? "Return" : ""
            onClicked: alert.alerts.answer(index)
        }
    }
    Shortcut {
        sequence: "Escape"
        enabled: alert.visible // or no other panel would hear it
        onActivated: alert.alerts.answer()
    }
}
