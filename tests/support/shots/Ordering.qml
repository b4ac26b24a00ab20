pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Billing
import Pelora.Picker
import Pelora.References
import Pelora.Shots

// What a panel shows that orders something: a text, the model's settings and the price. No part of the application.
T.ApplicationWindow {
    id: window

    required property PayingWithViewModel affordable
    required property PayingWithViewModel dear

    width: 420
    height: 420
    color: PeloraTheme.window
    title: "Ordering"

    Rectangle {
        anchors.fill: parent
        anchors.margins: 20
        color: PeloraTheme.elevated
        radius: 8
        border.color: PeloraTheme.border

        ColumnLayout {
            anchors.fill: parent
            anchors.margins: 14
            spacing: 10

            ComposerTextEditor {
                Layout.fillWidth: true
                box: null
                text: "@Anna on the quay, with the harbour lights behind her. The camera follows her slowly to the boats."
                fontSize: 12
            }
            Repeater {
                model: Samples.settings

                SettingRow {
                    required property settingChip modelData

                    chip: modelData
                }
            }
            Flow {
                Layout.fillWidth: true
                spacing: 8

                Repeater {
                    model: Samples.settings

                    SettingButton {
                        id: button

                        required property settingChip modelData

                        chip: modelData
                        onClicked: list.press(button)
                    }
                }
                SettingList { id: list }
            }
            Repeater {
                model: [window.affordable, window.dear]

                RowLayout {
                    id: order

                    required property PayingWithViewModel modelData

                    spacing: 10

                    PayingWithLine {
                        Layout.fillWidth: true
                        view: order.modelData
                    }
                    PeloraButton {
                        text: "Animate"
                        prominent: true
                    }
                }
            }
            Item { Layout.fillHeight: true }
        }
    }
}
