import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Shell
import Pelora.Video

ToolSheetView {
    id: sheet

    required property TrimClipViewModel view

    tool: view
    title: "Trim Clip"
    implicitWidth: 620
    leadingButtons: PeloraButton {
        text: "Play Selection"
        symbol: "play.fill"
        enabled: sheet.view.length > 0
        onClicked: sheet.view.play()
    }
    buttons: PeloraButton {
        text: "Save Trimmed Clip"
        prominent: true
        shortcut: "Return"
        enabled: sheet.view.possible
        onClicked: sheet.view.save()
    }

    ColumnLayout {
        spacing: 14

        PlayerView {
            Layout.fillWidth: true
            Layout.preferredHeight: 300
            focus: true
            player: sheet.view.player
            poster: sheet.view.poster

            // Round corners, which cost nothing for each frame
            Rectangle {
                anchors.fill: parent
                anchors.margins: -3
                radius: 7
                border.width: 3
                border.color: PeloraTheme.elevated
                color: "transparent"
            }
        }
        GridLayout {
            visible: sheet.view.length > 0
            columns: 3
            columnSpacing: 10
            rowSpacing: 8

            PeloraText {
                text: "Start"
                color: PeloraTheme.secondary
            }
            TrimSlider {
                to: sheet.view.length
                time: sheet.view.start
                Accessible.name: "Start"
                onDragged: time => sheet.view.moveStart(time)
            }
            PeloraText {
                Layout.preferredWidth: 64
                text: sheet.view.startText
                horizontalAlignment: Text.AlignRight
                font: PeloraTheme.tabular(PeloraTheme.callout)
            }
            PeloraText {
                text: "End"
                color: PeloraTheme.secondary
            }
            TrimSlider {
                to: sheet.view.length
                time: sheet.view.end
                Accessible.name: "End"
                onDragged: time => sheet.view.moveEnd(time)
            }
            PeloraText {
                Layout.preferredWidth: 64
                text: sheet.view.endText
                horizontalAlignment: Text.AlignRight
                font: PeloraTheme.tabular(PeloraTheme.callout)
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: sheet.view.keptText
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
    }
}
