pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Shell

// What the window asks or tells the user.
Alert {
    id: alert

    required property Alerts alerts

    title: alerts.question.title
    message: alerts.question.message
    visible: alerts.asking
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
