import QtQuick
import Pelora.Ui
import Pelora.Billing
import Pelora.Composer

// The controls below the prompt, in the widest form that fits.
Item {
    id: row

    required property Composer composer
    readonly property bool generating: composer.bar.generating
    readonly property real taken: leading.width + trailing.width + 2 * 8
    readonly property bool compact: taken + full.implicitWidth > width

    implicitHeight: 28
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    // Never seen: it tells how wide the chips are when they are written out.
    SettingChips {
        id: full

        visible: false
        composer: row.composer
        compact: false
    }
    Row {
        id: leading

        height: parent.height
        visible: row.generating
        spacing: 8

        ReferenceButton { composer: row.composer }
        ModelButton { composer: row.composer }
        PayWithMenu {
            implicitHeight: 28
            font.pixelSize: 11
            view: row.composer.payWith
        }
    }
    SidewaysFlickable {
        anchors.left: leading.right
        anchors.leftMargin: 8
        anchors.right: trailing.left
        anchors.rightMargin: 8
        height: parent.height
        visible: row.generating
        contentWidth: chips.implicitWidth

        SettingChips {
            id: chips

            height: parent.height
            composer: row.composer
            compact: row.compact
        }
    }
    Row {
        id: trailing

        anchors.right: parent.right
        height: parent.height
        spacing: 8

        ProjectChip {
            visible: row.generating
            composer: row.composer
        }
        SubmitButton { composer: row.composer }
    }
}
