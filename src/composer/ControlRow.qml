import QtQuick
import Pelora.Ui
import Pelora.Billing
import Pelora.Picker
import Pelora.Composer

// The controls below the prompt, in the widest form that fits.
Item {
    id: row

    required property Composer composer
    readonly property bool generating: composer.bar.generating
    property int form: 0 // 1: the settings are short. 2: the prompt tools are symbols, too.

    // Tries the wide forms first, which are never drawn if they are too wide.
    function fit() {
        for (form = 0; form < 2; ++form) {
            tools.forceLayout();
            chips.forceLayout();
            if (controls.x + leading.width + tools.width + chips.implicitWidth + trailing.width + 3 * 8 <= width)
                break;
        }
    }

    implicitHeight: 28
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    onWidthChanged: fit()

    // What has changed shows in the widths only when everybody has heard of it.
    Timer {
        id: changes

        interval: 0
        onTriggered: row.fit()
    }
    Connections {
        target: row.composer.settings

        function onChanged() {
            changes.start();
        }
    }
    Connections {
        target: row.composer.promptTools

        function onChanged() {
            changes.start();
        }
    }
    ComposerSwitch {
        id: kind

        onChoose: row.composer.showAudio()
        onWidthChanged: changes.start()
    }
    SidewaysFlickable {
        id: controls

        anchors.left: kind.right
        anchors.leftMargin: 8
        anchors.right: trailing.left
        anchors.rightMargin: 8
        height: parent.height
        visible: row.generating
        contentWidth: chips.x + chips.implicitWidth

        Row {
            id: leading

            height: parent.height
            spacing: 8
            onWidthChanged: changes.start()

            ReferenceButton {
                composer: row.composer
                compact: row.width < 1000
            }
            ModelButton { models: row.composer.models }
            PayWithMenu {
                implicitHeight: 28
                font.pixelSize: 11
                view: row.composer.payWith
            }
        }
        PromptTools {
            id: tools

            x: leading.width + 8
            composer: row.composer
            compact: row.form === 2
        }
        SettingChips {
            id: chips

            x: tools.x + tools.width + 8
            height: parent.height
            composer: row.composer
            compact: row.form > 0
        }
    }
    Row {
        id: trailing

        anchors.right: parent.right
        height: parent.height
        spacing: 8
        onWidthChanged: changes.start()

        ProjectChip {
            visible: row.generating
            composer: row.composer
        }
        SubmitButton { composer: row.composer }
    }
}
