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
            readonly property bool last: index === alert.alerts.question.answers.length - 1

            text: modelData.title
            prominent: last
            shortcut: last ? "Return" : ""
            onClicked: alert.alerts.answer(index)
        }
    }
    Shortcut {
        sequence: "Escape"
        enabled: alert.visible // or no other panel would hear it
        onActivated: alert.alerts.answer()
    }
}
