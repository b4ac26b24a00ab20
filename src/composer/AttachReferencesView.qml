import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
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
                items: panel.view.gallery
                embedded: true
            }
        }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            text: "Import Images…"
            tip: panel.view.importTip
            onClicked: {
                panel.done();
                panel.view.chooseFiles();
            }
        }
    }
}
