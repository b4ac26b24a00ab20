import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// The prompt bar at the foot of the library window.
Rectangle {
    id: bar

    required property Composer composer
    readonly property ComposerBarViewModel view: composer.bar

    implicitHeight: column.implicitHeight + 20
    color: PeloraTheme.window

    ColumnLayout {
        id: column

        anchors.fill: parent
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        anchors.topMargin: 10
        anchors.bottomMargin: 10
        spacing: 8

        StatusLine {
            Layout.fillWidth: true
            Layout.leftMargin: 3
            Layout.rightMargin: 3
            visible: bar.view.hasMessage && !bar.composer.notices.answers
            view: bar.view
        }
        ComposerNotices {
            Layout.fillWidth: true
            Layout.leftMargin: 3
            Layout.rightMargin: 3
            composer: bar.composer
        }
        Rectangle {
            id: box

            readonly property bool lit: prompt.activeFocus

            Layout.fillWidth: true
            implicitHeight: rows.implicitHeight + 20
            radius: 6
            color: lit ? PeloraTheme.elevated : PeloraTheme.inspector
            border.width: lit ? 2 : 1.5
            border.color: lit ? PeloraTheme.rose : Qt.alpha(PeloraTheme.rose, 0.8)

            ColumnLayout {
                id: rows

                anchors.fill: parent
                anchors.margins: 10
                spacing: 8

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
                    }
                    SegmentedPicker {
                        Layout.alignment: Qt.AlignTop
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
