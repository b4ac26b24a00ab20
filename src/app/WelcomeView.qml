pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.App

// What the window shows without a workspace: what this is, and how to get one.
Item {
    id: welcome

    required property WorkspaceChooserViewModel chooser

    component Feature: Column {
        id: feature

        required property string symbol
        required property string title
        required property string detail

        width: 195
        spacing: 10

        Symbol {
            name: feature.symbol
            size: 17
            color: PeloraTheme.secondary
        }
        PeloraText {
            width: parent.width
            text: feature.title
            wrapMode: Text.Wrap
            font: PeloraTheme.headline
            color: PeloraTheme.text
        }
        PeloraText {
            width: parent.width
            text: feature.detail
            wrapMode: Text.Wrap
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }

    Column {
        anchors.centerIn: parent
        spacing: 22

        RoseMark {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 40
            height: 55
        }
        Column {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            PeloraText {
                anchors.horizontalCenter: parent.horizontalCenter
                text: "Pelora Studio"
                font.pixelSize: 28
                font.weight: Font.Medium
                color: PeloraTheme.text
            }
            PeloraText {
                anchors.horizontalCenter: parent.horizontalCenter
                text: "A local workspace for your AI-generated images and videos."
                font: PeloraTheme.body
                color: PeloraTheme.secondary
            }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 24
            bottomPadding: 24
            spacing: 32

            Feature {
                symbol: "folder"
                title: "Your files, on your computer"
                detail: "Ordinary files in a folder you choose."
            }
            Feature {
                symbol: "text.alignleft"
                title: "Every detail preserved"
                detail: "Prompts, models, references, and versions."
            }
            Feature {
                symbol: "square.grid.2x2"
                title: "A place for every idea"
                detail: "Browse, compare, and build on your work."
            }
        }
        PeloraButton {
            anchors.horizontalCenter: parent.horizontalCenter
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Large
            prominent: true
            focus: true
            enabled: !welcome.chooser.busy
            text: "Start in Pictures › Pelora"
            tip: "Creates a Pelora folder in Pictures, or opens the one already there"
            onClicked: welcome.chooser.startInPictures()
        }
        PlainButton {
            anchors.horizontalCenter: parent.horizontalCenter
            enabled: !welcome.chooser.busy
            text: "Choose Another Folder…"
            color: PeloraTheme.rose
            onClicked: welcome.chooser.chooseWorkspace()

            Spinner {
                anchors.centerIn: parent
                visible: welcome.chooser.busy
            }
        }
        PeloraText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "Your library stays in this folder. Generating and AI analysis send the selected prompt and references to the "
                + "model provider.\nOrganising existing files needs no account or API key."
            horizontalAlignment: Text.AlignHCenter
            lineHeight: 1.2
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
    }
}
