import QtQuick
import QtQuick.Dialogs
import Pelora.App

// The desktop's dialogs in which the user chooses what to import.
Item {
    id: dialogs

    required property ImportPanel panel

    FileDialog {
        id: files

        fileMode: FileDialog.OpenFiles
        nameFilters: dialogs.panel.nameFilters
        acceptLabel: "Import"
        onAccepted: dialogs.panel.accept(selectedFiles)
    }
    FolderDialog {
        id: folder

        acceptLabel: "Import"
        onAccepted: dialogs.panel.accept([selectedFolder])
    }
    Connections {
        target: dialogs.panel
        function onFilesAsked() {
            files.open();
        }
        function onFolderAsked() {
            folder.open();
        }
    }
}
