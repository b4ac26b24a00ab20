import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// The prompt bar at the foot of the library window.
Item {
    id: bar

    required property Composer composer
    readonly property ComposerBarViewModel view: composer.bar

    implicitHeight: frame.implicitHeight

    ComposerFrame {
        id: frame

        anchors.fill: parent
        status: bar.view
        notices: bar.composer.notices.notices
        answered: bar.composer.notices.answers
        lit: prompt.activeFocus

        RowLayout {
            spacing: 10

            RoseMark {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 3
                implicitWidth: 17
                implicitHeight: 24
            }
            PromptField {
                id: prompt

                Layout.fillWidth: true
                composer: bar.composer
                box: frame.textBox
                bar: frame
            }
            SegmentedPicker {
                Layout.alignment: Qt.AlignTop
                title: "Mode"
                choices: bar.view.modes
                selection: bar.view.mode
                onChosen: mode => bar.view.mode = mode
            }
            PeloraText {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 6
                text: "Ctrl+L"
                font.pixelSize: 11
                color: PeloraTheme.secondary
            }
        }
        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: bar.composer.submit.review
            color: PeloraTheme.rose
        }
        ReferenceStrip {
            Layout.fillWidth: true
            visible: bar.view.generating && bar.view.hasReferences
            composer: bar.composer
        }
        ControlRow {
            Layout.fillWidth: true
            composer: bar.composer
        }
    }

    DropArea {
        id: drop

        anchors.fill: parent
        keys: ["text/uri-list"]
        onDropped: drop => {
            if (bar.composer.references.drop(drop.urls))
                drop.accept(Qt.CopyAction);
            else
                drop.accepted = false;
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: drop.containsDrag
        color: "transparent"
        border.width: 2
        border.color: PeloraTheme.rose
    }
}
