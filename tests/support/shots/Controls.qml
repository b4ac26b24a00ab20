pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery
import Pelora.Shots

// Every control in every state. No part of the application.
T.ApplicationWindow {
    width: 1360
    height: 880
    color: PeloraTheme.window
    title: "Controls"

    component Heading: Text {
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }
    component States: Row {
        id: states

        property string title
        property var properties: ({})

        spacing: 10

        Heading {
            width: 84
            anchors.verticalCenter: parent.verticalCenter
            text: states.title
        }
    }

    RowLayout {
        anchors.fill: parent
        anchors.margins: 24
        spacing: 36

        // Buttons and fields
        Column {
            Layout.alignment: Qt.AlignTop
            spacing: 14

            Row {
                spacing: 10
                leftPadding: 94

                Repeater {
                    model: ["Resting", "Hovered", "Pressed", "Focused", "Disabled"]

                    Heading {
                        required property string modelData

                        width: 104
                        text: modelData
                    }
                }
            }
            Repeater {
                model: [
                    {title: "Plain", text: "Choose…"},
                    {title: "With symbol", text: "Add", symbol: "plus"},
                    {title: "Prominent", text: "Generate", symbol: "sparkles", prominent: true},
                    {title: "Tinted", text: "Add Credits", prominent: true, tint: PeloraTheme.leaf},
                    {title: "Destructive", text: "Empty Trash…", destructive: true}
                ]

                States {
                    id: row

                    required property var modelData

                    title: modelData.title

                    Repeater {
                        model: 5

                        Item {
                            id: cell

                            required property int index

                            width: 104
                            height: 28

                            PeloraButton {
                                text: row.modelData.text
                                symbol: row.modelData.symbol ?? ""
                                prominent: row.modelData.prominent ?? false
                                tint: row.modelData.tint ?? PeloraTheme.rose
                                destructive: row.modelData.destructive ?? false
                                lit: cell.index === 1
                                down: cell.index === 2
                                ringed: cell.index === 3
                                enabled: cell.index !== 4
                            }
                        }
                    }
                }
            }
            States {
                title: "No face"

                Repeater {
                    model: 5

                    Item {
                        id: plain

                        required property int index

                        width: 104
                        height: 20

                        PlainButton {
                            anchors.verticalCenter: parent.verticalCenter
                            text: "Gallery"
                            symbol: "square.grid.2x2"
                            lit: plain.index === 1
                            down: plain.index === 2
                            ringed: plain.index === 3
                            enabled: plain.index !== 4
                        }
                    }
                }
            }
            States {
                title: "AI"

                Repeater {
                    model: 5

                    Item {
                        id: magic

                        required property int index

                        width: 104
                        height: 28

                        MagicChip {
                            text: "Improve"
                            lit: magic.index === 1
                            down: magic.index === 2
                            ringed: magic.index === 3
                            enabled: magic.index !== 4
                        }
                    }
                }
            }
            States {
                title: "AI at work"

                MagicChip { text: "Improving…"; working: true; enabled: false }
                MagicChip { working: true; enabled: false }
                MagicChip { }
            }
            States {
                title: "Sizes"

                Repeater {
                    model: [PeloraButtonStyle.Mini, PeloraButtonStyle.Small, PeloraButtonStyle.Regular, PeloraButtonStyle.Large]

                    Item {
                        id: size

                        required property int modelData

                        anchors.verticalCenter: parent?.verticalCenter
                        width: 92
                        height: 34
                        PeloraButtonStyle.controlSize: modelData

                        PeloraButton {
                            anchors.verticalCenter: parent.verticalCenter
                            text: ["Mini", "Small", "Regular", "Large"][size.modelData]
                            symbol: "photo"
                        }
                    }
                }
            }
            States {
                title: "Checkbox"

                PeloraCheckbox { text: "Off" }
                PeloraCheckbox { text: "On"; checked: true }
                PeloraCheckbox { text: "Focused"; checked: true; ringed: true }
                PeloraCheckbox { text: "Disabled"; checked: true; enabled: false }
            }
            States {
                title: "Field"

                PeloraField { width: 170; placeholderText: "Search" }
                PeloraField { width: 170; text: "Morning light, film grain" }
                PeloraField { width: 120; text: "Disabled"; enabled: false }
            }
            States {
                title: "Edited in place"

                EditableField { width: 170; text: "Harbour at dawn" }
                EditableField { width: 170; text: "Hovered"; lit: true }
                EditableField { width: 170; text: "With the keyboard"; Component.onCompleted: forceActiveFocus() }
            }
            States {
                title: "Text"

                PeloraTextArea { width: 250; placeholderText: "Notes" }
                PeloraTextArea {
                    width: 250
                    text: "A long note about the picture that runs over several lines, so that the field has to scroll. "
                        + "It goes on and on, and then a little further, until there is no room left for it at all."
                }
            }
            States {
                title: "Slider"

                PeloraSlider { value: 0.35 }
                PeloraSlider { value: 0.7; ringed: true }
                PeloraSlider { value: 0.5; enabled: false }
            }
            States {
                title: "Progress"

                PeloraProgressBar { anchors.verticalCenter: parent.verticalCenter; value: 0.4 }
                PeloraProgressBar { anchors.verticalCenter: parent.verticalCenter; indeterminate: true }
                Spinner { }
            }
            States {
                title: "Segments"

                SegmentedPicker {
                    title: "Ratio"
                    choices: Samples.ratios
                    selection: "16:9"
                }
            }
            States {
                title: "Tabs"

                TabStrip { tabs: Samples.tabs }
                TabStrip { tabs: Samples.tabs; compact: true }
            }
        }

        // Menus, popovers, cards
        Column {
            Layout.alignment: Qt.AlignTop
            Layout.fillWidth: true
            spacing: 18

            Row {
                spacing: 10

                DropdownButton {
                    text: "Sort"
                    symbol: "arrow.up.arrow.down"
                    onOpening: choices = Samples.menu
                }
                ChoiceChip {
                    id: chip

                    title: "Aspect ratio"
                    text: selection
                    symbol: "aspectratio"
                    choices: Samples.ratios
                    selection: "16:9"
                    onChosen: value => selection = value
                }
                PeloraButton {
                    text: "Sheet"
                    onClicked: sheet.open()
                }
                PeloraButton {
                    text: "Cut Out"
                    tip: "Type what to keep first"
                    enabled: false
                }
                PeloraButton {
                    text: "Alert"
                    onClicked: alert.open()
                }
            }
            Rectangle {
                width: 260
                height: rows.height + 12
                radius: 8
                color: PeloraTheme.elevated
                border.color: PeloraTheme.border

                Column {
                    id: rows

                    x: 6
                    y: 6
                    width: parent.width - 12
                    spacing: 1

                    MenuHeading { title: "Rows" }
                    MenuRow { width: parent.width; text: "Resting"; symbol: "plus" }
                    MenuRow { width: parent.width; text: "Hovered"; symbol: "key"; lit: true }
                    MenuRow { width: parent.width; text: "Disabled"; symbol: "key"; enabled: false }
                }
            }
            Row {
                spacing: 16

                Repeater {
                    model: ["Resting", "Hovered", "Selected"]

                    MediaCardFrame {
                        id: card

                        required property string modelData

                        width: 130
                        height: 110
                        hovered: modelData === "Hovered"
                        selected: modelData === "Selected"

                        AssetThumbnail {
                            width: parent.width
                            height: 84
                            url: "file://" + Samples.picture
                            topRadius: 8
                        }
                        Heading {
                            x: 8
                            y: 90
                            text: card.modelData
                        }
                    }
                }
            }
            CreditText { plain: "Four pictures cost about 12 credits; a clip costs 1,250+ credits." }
            Row {
                spacing: 12

                PlainBin { width: 11; height: 13; color: PeloraTheme.text }
                PlainBin { width: 22; height: 26; lineWidth: 2; color: PeloraTheme.rose }
                RoseMark { width: 32; height: 44 }
            }
            Rectangle {
                width: parent.width
                height: 190
                radius: 8
                color: "transparent"
                border.color: PeloraTheme.border

                QuietEmptyState {
                    anchors.fill: parent
                    rose: true
                    title: "Nothing here yet"
                    message: "Import media to start your collection, or drop files anywhere in this window."
                }
            }
        }
    }

    Sheet {
        id: sheet

        title: "New Project"
        buttons: [
            PeloraButton { text: "Cancel"; shortcut: "Escape"; onClicked: sheet.close() },
            PeloraButton { text: "Create Project"; prominent: true; shortcut: "Return"; onClicked: sheet.close() }
        ]

        PeloraField { focus: true; placeholderText: "Project name" }
    }
    Alert {
        id: alert

        title: "Work is still in progress"
        message: "Quitting stops files that are being imported, exported or downloaded. "
            + "AI generations may continue online and still cost credits or money."

        PeloraButton { text: "Quit"; onClicked: alert.close() }
        PeloraButton { text: "Keep Working"; prominent: true; shortcut: "Return"; onClicked: alert.close() }
    }
}
