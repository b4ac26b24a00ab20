import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Comparison

// What stands above the cards of a contact sheet: its name, its prompt, and what can be done with all of it.
Item {
    id: header

    required property ContactSheetWorkspaceViewModel view
    readonly property bool compact: width < 640

    signal addAsked

    implicitHeight: rows.implicitHeight
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    ColumnLayout {
        id: rows

        width: parent.width
        spacing: 0

        RowLayout {
            Layout.fillWidth: true
            Layout.leftMargin: 16
            Layout.rightMargin: 16
            Layout.topMargin: 10
            Layout.bottomMargin: 10
            spacing: 12

            PlainButton {
                symbol: "chevron.left"
                text: "Contact Sheets"
                color: PeloraTheme.rose
                onClicked: header.view.goBack()
            }
            PeloraText {
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                visible: text
                text: header.view.title
                elide: Text.ElideRight
                font.weight: Font.Medium
                Tip.text: text
            }
            PeloraText {
                Layout.fillWidth: true
                Layout.minimumWidth: Math.min(Math.ceil(implicitWidth), header.width / 4)
                text: header.view.counts
                elide: Text.ElideRight
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
            PeloraButton {
                readonly property string title: header.view.playAll ? "Pause All" : "Play All"

                visible: header.view.hasClips
                symbol: header.view.playAll ? "pause.fill" : "play.fill"
                text: header.compact ? "" : title
                tip: header.view.playAll ? "Pause every video" : "Play every video here at once, muted and looping"
                Accessible.name: title
                onClicked: header.view.playAll = !header.view.playAll
            }
            PeloraButton {
                visible: header.view.hasRemoved
                text: "Restore Removed"
                onClicked: header.view.restoreRemoved()
            }
            PeloraButton {
                enabled: header.view.exportable
                symbol: "square.and.arrow.up"
                text: header.compact ? "" : "Export Media…"
                tip: "Export the completed media files in this sheet"
                Accessible.name: "Export Media…"
                onClicked: header.view.exportMedia()
            }
            PeloraButton {
                enabled: !header.view.running
                symbol: "plus"
                text: header.compact ? "" : "Add Media"
                tip: "Add media after the comparison finishes"
                Accessible.name: "Add Media"
                onClicked: header.addAsked()
            }
        }
        PromptText {
            Layout.fillWidth: true
            Layout.leftMargin: 16
            Layout.rightMargin: 16
            Layout.bottomMargin: 12
            visible: text
            view: header.view
            text: header.view.prompt
            maximumLineCount: 2
        }
    }
}
