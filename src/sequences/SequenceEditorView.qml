import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Sequences

// The page of one sequence. Where the window is too narrow it scrolls sideways, and where that is too low, upwards.
FocusScope {
    id: page

    required property Sequences view
    readonly property SequenceEditorViewModel editor: view.editor

    QuietEmptyState {
        anchors.centerIn: parent
        visible: !page.editor.available
        title: "Sequence unavailable"
        message: "It may have been moved to Trash. Return to Sequences to choose another."
    }
    SidewaysFlickable {
        id: sideways

        anchors.fill: parent
        visible: page.editor.available
        contentWidth: Math.max(width, page.editor.planned ? 900 : 640)
        contentHeight: height
        T.ScrollBar.horizontal: PeloraScrollBar { }

        UprightFlickable {
            id: upright

            width: sideways.contentWidth
            height: sideways.height
            contentHeight: Math.max(height, column.implicitHeight + 20 - 380 + 220)
            interactive: contentHeight > height

            ColumnLayout {
                id: column

                x: 16
                y: 10
                width: upright.width - 32
                height: upright.contentHeight - 20
                spacing: 12

                SequenceHeader {
                    Layout.fillWidth: true
                    view: page.editor
                }
                SequenceStage {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    Layout.minimumHeight: 220
                    Layout.preferredHeight: 380
                    focus: true
                    view: page.editor
                }
                SequenceControls {
                    Layout.fillWidth: true
                    view: page.view.controls
                }
                ClipStrip {
                    Layout.fillWidth: true
                    visible: !page.editor.planned || page.editor.playable
                    view: page.view.strip
                }
                SequenceSounds {
                    Layout.fillWidth: true
                    view: page.view.sounds
                }
            }
        }
    }
}
