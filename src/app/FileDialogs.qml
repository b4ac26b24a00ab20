import QtQuick
import QtQuick.Dialogs
import Pelora.App

// The desktop's dialogs in which the user chooses files and folders.
Item {
    id: dialogs

    required property RootView root

    FileDialog {
        id: importedFiles

        fileMode: FileDialog.OpenFiles
        nameFilters: dialogs.root.importPanel.nameFilters
        acceptLabel: "Import"
        onAccepted: dialogs.root.importPanel.accept(selectedFiles)
    }
    FolderDialog {
        id: importedFolder

        acceptLabel: "Import"
        onAccepted: dialogs.root.importPanel.accept([selectedFolder])
    }
    Connections {
        target: dialogs.root.importPanel
        function onFilesAsked() {
            importedFiles.open();
        }
        function onFolderAsked() {
            importedFolder.open();
        }
    }

    FolderDialog {
        id: workspace

        title: "Choose a folder for your media and its Pelora library."
        acceptLabel: "Open Workspace"
        onAccepted: dialogs.root.chooser.openFolder(selectedFolder)
    }
    Connections {
        target: dialogs.root.chooser
        function onFolderAsked(startingFrom) {
            workspace.currentFolder = startingFrom;
            workspace.open();
        }
    }

    FolderDialog {
        id: backup

        title: "Choose where to save a copy of your workspace, ideally on another disk."
        acceptLabel: "Back Up Here"
        onAccepted: dialogs.root.backup.backUp(selectedFolder)
    }
    Connections {
        target: dialogs.root.backup
        function onFolderAsked() {
            backup.open();
        }
    }
}
