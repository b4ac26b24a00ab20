import QtQuick
import Pelora.Composer

// Sends the prompt or the command.
SendButton {
    required property Composer composer
    readonly property SubmitViewModel view: composer.submit

    text: view.title
    cost: view.cost
    tip: view.tip
    enabled: !view.busy && !view.waiting
    Accessible.name: view.spokenTitle
    onClicked: view.press()
}
