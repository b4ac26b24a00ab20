import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Audio

ToolSheetView {
    id: sheet

    required property TrimSoundViewModel view

    tool: view
    title: "Trim Sound"
    message: view.message
    implicitWidth: 620
    leadingButtons: PeloraButton {
        text: sheet.view.player.playing ? "Stop" : "Play Selection"
        symbol: sheet.view.player.playing ? "stop.fill" : "play.fill"
        enabled: sheet.view.length > 0
        onClicked: sheet.view.player.playing ? sheet.view.stop() : sheet.view.play()
    }
    buttons: PeloraButton {
        text: "Save Trimmed Sound"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.save()
    }

    ColumnLayout {
        spacing: 14

        TrimEditor {
            Layout.fillWidth: true
            view: sheet.view
        }
        RowLayout {
            spacing: 0

            PeloraText {
                text: "Start " + sheet.view.startText
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
            Item { Layout.fillWidth: true }
            PeloraText {
                text: sheet.view.keptText
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
            Item { Layout.fillWidth: true }
            PeloraText {
                text: "End " + sheet.view.endText
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
        }
        RowLayout {
            spacing: 8

            PeloraText { text: "Fade in" }
            DropdownButton {
                text: sheet.view.fadeIn
                Accessible.name: "Fade in, " + text
                onOpening: choices = sheet.view.fadesIn()
            }
            PeloraText {
                Layout.leftMargin: 10
                text: "Fade out"
            }
            DropdownButton {
                text: sheet.view.fadeOut
                tip: "A song that fades out sounds like a new piece once carried on by Extend; cut the fade off first, then extend."
                Accessible.name: "Fade out, " + text
                onOpening: choices = sheet.view.fadesOut()
            }
            PeloraCheckbox {
                Layout.leftMargin: 10
                text: "Smooth the cuts"
                tip: "Fade each cut in or out over a hundredth of a second, too short to hear, so a sound cut mid-note does not click."
                checked: sheet.view.smooth
                onToggled: sheet.view.smooth = checked
            }
            Item { Layout.fillWidth: true }
        }
    }
}
