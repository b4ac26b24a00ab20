import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Storyboards
import Pelora.Sequences

// The page of one sequence, with its plan beside it if it is a storyboard. Where the window is too narrow it scrolls sideways, and
// where that is too low, upwards.
FocusScope {
    id: page

    required property Sequences view
    readonly property SequenceEditorViewModel editor: view.editor

    Accessible.role: Accessible.Pane
    Accessible.name: "Sequence"
    onVisibleChanged: {
        if (visible)
            stage.takeKeyboard(); // what had it in the last film may cost something
    }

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

        StoryboardPanel {
            id: plan

            x: 16
            y: 10
            width: 430
            height: sideways.height - 20
            visible: page.editor.planned
            view: page.view.storyboards.panel
        }
        Rectangle {
            id: divider

            x: 16 + 430 + 12
            width: 1
            height: sideways.height
            visible: page.editor.planned
            color: PeloraTheme.border
        }
        UprightFlickable {
            id: upright

            x: divider.visible ? divider.x + 1 : 0
            width: sideways.contentWidth - x
            height: sideways.height
            contentHeight: Math.max(height, column.implicitHeight - stage.Layout.preferredHeight + stage.Layout.minimumHeight + 20)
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
                    id: stage

                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    Layout.minimumHeight: 220
                    Layout.preferredHeight: 380
                    view: page.editor
                    film: page.view.storyboards.stage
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
    // What the user does here ends the typing, also that in the prompt bar: while a text has the keyboard, Undo is about the text.
    Connections {
        target: page.view.storyboards.panel
        function onActed() { Keyboard.endTyping(plan.visible ? plan : page); }
    }
}
