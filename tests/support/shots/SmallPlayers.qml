import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview

// The players in the sizes that side panels and sheets give them.
T.ApplicationWindow {
    id: page

    required property url clip
    required property url sound

    width: 700
    height: 440
    color: PeloraTheme.inspector

    Grid {
        anchors.centerIn: parent
        columns: 2
        spacing: 20

        PlayerView {
            width: 320
            height: 190
            player: Player { url: page.clip }
        }
        InlineVideo {
            width: 320
            height: 190
            url: page.clip
            muted: true
        }
        SoundStage {
            width: 320
            height: 190
            url: page.sound
        }
        SoundStage {
            width: 320
            height: 190
            url: page.clip // which has no sound
        }
    }
}
