import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
import Pelora.References
import Pelora.Composer

// The ways to attach images to the prompt.
Item {
    id: panel

    required property ReferencesViewModel view

    signal done

    implicitHeight: 472

    ColumnLayout {
        anchors.fill: parent
        spacing: 10

        RowLayout {
            spacing: 10

            PeloraText {
                Layout.fillWidth: true
                text: "Attach References"
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: panel.view.attachedCount
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
            PeloraButton {
                text: "Done"
                prominent: true
                shortcut: "Return"
                onClicked: panel.done()
            }
        }
        SegmentedPicker {
            title: "Reference source"
            choices: panel.view.sources
            selection: panel.view.source
            onChosen: source => panel.view.source = source
        }
        PeloraText {
            Layout.fillWidth: true
            visible: text
            text: panel.view.warning
            wrapMode: Text.Wrap
            color: PeloraTheme.warning
        }
        Rectangle {
            Layout.fillWidth: true
            Layout.fillHeight: true
            radius: 6
            color: PeloraTheme.window
            border.color: PeloraTheme.border

            MediaChooser {
                anchors.fill: parent
                visible: panel.view.source === "gallery"
                items: panel.view.gallery
                embedded: true
            }
            SavedReferenceBrowser {
                anchors.fill: parent
                visible: panel.view.source !== "gallery"
                view: panel.view.saved
                embedded: true
            }
        }
        Row {
            spacing: 8
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

            PeloraButton {
                text: "Import Images…"
                tip: panel.view.importTip
                onClicked: {
                    panel.done();
                    panel.view.chooseFiles();
                }
            }
            PeloraButton {
                text: "Save Attached as Reference…"
                tip: "Keep the attached images together under a name, to attach again in one click"
                enabled: panel.view.anyAttached
                onClicked: panel.view.saveAttached()
            }
        }
    }
    Connections {
        target: panel.view
        function onLeft() {
            panel.done();
        }
    }
}
