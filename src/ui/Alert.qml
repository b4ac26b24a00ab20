import QtQuick
import Pelora.Ui

// A sheet that holds its answers: `PeloraButton`s, the one for Return last. `fields` is what has to be filled in before.
Sheet {
    id: alert

    property alias fields: alert.item
    default property alias answers: alert.buttons
}
