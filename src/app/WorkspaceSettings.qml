pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// The settings that concern the open workspace and the application itself.
SettingsPage {
    id: pane

    required property RootViewModel view

    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    SettingsCard {
        width: parent.width
        title: "This workspace"

        Row {
            width: parent.width
            spacing: 6

            Symbol {
                id: folder

                name: "folder"
                size: 12
            }
            SelectableText {
                width: parent.width - folder.width - parent.spacing
                text: pane.view.chooser.workspacePath || "Choose a workspace when you launch Pelora."
            }
        }
        // Without a gateway there are neither usage counts nor accounts.
        SettingsText {
            text: "Your media is kept here as ordinary files, with prompts and history beside it. It belongs to this "
                + (pane.view.payment.usage.offered ? "computer, not to an account: signing out does not hide or remove it." : "computer.")
        }
        Row {
            spacing: 8

            PeloraButton {
                text: "Reveal in Files"
                enabled: pane.view.chooser.hasWorkspace
                onClicked: pane.view.chooser.revealWorkspace()
            }
            PeloraButton {
                text: "Open Another Workspace…"
                enabled: pane.view.chooser.canSwitch
                onClicked: pane.view.chooser.chooseWorkspace()
            }
        }
    }
    SettingsCard {
        width: parent.width
        title: "Backup"

        SettingsText {
            text: "Saves a dated copy of every file, prompt, reference and version. Open the copy as a workspace to restore it."
        }
        PeloraButton {
            text: "Back Up Workspace…"
            enabled: pane.view.upkeep.backup.possible
            onClicked: pane.view.upkeep.backup.backUpPanel()
        }
    }
    SettingsCard {
        width: parent.width
        title: "Appearance"

        SegmentedPicker {
            title: "Appearance"
            choices: pane.view.appearance.choices
            selection: pane.view.appearance.choice
            onChosen: value => pane.view.appearance.choose(value)
        }
    }
    SettingsCard {
        width: parent.width
        title: "About"

        PeloraText {
            text: pane.view.nameWithVersion
            font.pixelSize: 12
            font.weight: Font.DemiBold
            color: PeloraTheme.text
        }
        PeloraCheckbox {
            visible: pane.view.payment.usage.offered
            text: "Share anonymous usage statistics"
            font: PeloraTheme.callout
            tip: "Counts of which features are used, with the app and system versions. Never prompts, pictures, file names "
                + "or projects."
            checked: pane.view.payment.usage.enabled
            onToggled: pane.view.payment.usage.enabled = checked
        }
        SettingsText { text: "Media remains yours and is stored as ordinary files." }
    }
}
