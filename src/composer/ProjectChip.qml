import QtQuick
import Pelora.Ui
import Pelora.Composer

// "Save to": chooses the project that gets what is made.
ChoiceChip {
    id: chip

    required property Composer composer
    readonly property ProjectChipViewModel view: composer.projectChip

    implicitWidth: leftPadding + Math.min(implicitContentWidth, 146) + rightPadding
    implicitHeight: 28
    font.pixelSize: 11
    title: "Save to"
    choices: view.choices
    selection: view.selection
    symbol: "folder"
    text: view.name
    tip: view.tip
    Accessible.name: view.spoken
    onChosen: value => view.selection = value
}
