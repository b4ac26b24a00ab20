import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Video

// The clip of a sheet that marks a part of it, with the two handles.
ColumnLayout {
    id: trimmer

    required property ClipTrimSheet view

    spacing: 14

    component Time: PeloraText {
        Layout.preferredWidth: 64
        horizontalAlignment: Text.AlignRight
        font: PeloraTheme.tabular(PeloraTheme.callout)
    }

    PlayerView {
        Layout.fillWidth: true
        Layout.preferredHeight: 300
        focus: true
        player: trimmer.view.player
        poster: trimmer.view.poster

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
        visible: trimmer.view.length > 0
        columns: 3
        columnSpacing: 10
        rowSpacing: 8

        PeloraText {
            text: "Start"
            color: PeloraTheme.secondary
        }
        TrimSlider {
            to: trimmer.view.length
            time: trimmer.view.start
            Accessible.name: "Start"
            onDragged: time => trimmer.view.moveStart(time)
        }
        Time { text: trimmer.view.startText }
        PeloraText {
            text: "End"
            color: PeloraTheme.secondary
        }
        TrimSlider {
            to: trimmer.view.length
            time: trimmer.view.end
            Accessible.name: "End"
            onDragged: time => trimmer.view.moveEnd(time)
        }
        Time { text: trimmer.view.endText }
    }
    PeloraText {
        Layout.fillWidth: true
        text: trimmer.view.keptText
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
}
