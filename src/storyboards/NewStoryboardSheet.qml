import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Storyboards

// Takes the script of a film, and has it divided into shots.
Sheet {
    id: sheet

    required property NewStoryboardViewModel view

    title: "New Storyboard"
    message: "Write what happens. A language model divides it into shots, which you can change before anything is drawn."
    visible: view.open
    implicitWidth: 560
    padding: 20
    spacing: 12
    onAboutToShow: title.forceActiveFocus(Qt.PopupFocusReason)
    onClosed: view.close()

    leadingButtons: PeloraText {
        height: plan.height
        verticalAlignment: Text.AlignVCenter
        text: sheet.view.price
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
    buttons: [
        Spinner {
            anchors.verticalCenter: parent.verticalCenter
            visible: sheet.view.planning
        },
        PeloraButton {
            text: sheet.view.planning ? "Close" : "Cancel"
            shortcut: "Escape"
            onClicked: sheet.view.close()
        },
        PeloraButton {
            id: plan

            text: sheet.view.planning ? "Planning…" : "Plan Storyboard"
            prominent: true
            shortcut: "Return"
            enabled: sheet.view.ready
            onClicked: sheet.view.plan()
        }
    ]

    ColumnLayout {
        spacing: 12

        ColumnLayout {
            spacing: 12
            enabled: !sheet.view.planning

            PeloraField {
                id: title

                Layout.fillWidth: true
                text: sheet.view.title
                placeholderText: "Title (optional)"
                onTextEdited: sheet.view.title = text
            }
            StoryField {
                Layout.fillWidth: true
                leastHeight: 100
                maxHeight: 240
                fontSize: 13
                text: sheet.view.script
                placeholderText: "What happens in the film? Type @ to use a saved reference."
                mentions: sheet.view.mentions
                onTextChanged: sheet.view.script = text
            }
            RowLayout {
                spacing: 8

                PeloraText { text: "Shots" }
                DropdownButton {
                    text: sheet.view.count
                    Accessible.name: "Shots, " + text
                    onOpening: choices = sheet.view.counts()
                }
                PeloraText {
                    Layout.leftMargin: 12
                    text: "Shape"
                }
                DropdownButton {
                    text: sheet.view.shape
                    Accessible.name: "Shape, " + text
                    onOpening: choices = sheet.view.shapes()
                }
            }
            PeloraField {
                Layout.fillWidth: true
                text: sheet.view.style
                placeholderText: "Look, such as “watercolour, soft morning light” (optional)"
                onTextEdited: sheet.view.style = text
            }
        }
        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: sheet.view.error
            color: PeloraTheme.warning
            Accessible.role: Accessible.Notification
        }
    }
}
