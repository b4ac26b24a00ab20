pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Dialogs
import Pelora.Ui
import Pelora.Shell

// The desktop's dialogs in which the user chooses files and folders.
Item {
    id: dialogs

    required property FileChooser chooser
    readonly property FileDialog files: kind.createObject(dialogs) as FileDialog
    // Made for each question: Plasma's would go on proposing the first name, and can't open files any more once it has saved one.
    property FileDialog saving
    property bool returning: false

    function cancel() {
        if (!returning)
            chooser.answer([]);
    }
    // The dialog may have slipped behind a window. Only one that opens comes to the front everywhere.
    function bringBack(dialog) {
        returning = true;
        dialog.close();
        returning = false;
        dialog.parentWindow = Keyboard.window() ?? dialogs.Window.window;
        dialog.open();
    }

    Component {
        id: kind

        FileDialog {
            title: dialogs.chooser.question.title
            acceptLabel: dialogs.chooser.question.acceptLabel
            // Without any, the desktop's dialog would keep those of the last question.
            nameFilters: dialogs.chooser.question.nameFilters.length ? dialogs.chooser.question.nameFilters : ["All files (*)"]
            defaultSuffix: dialogs.chooser.question.suffix
            onAccepted: dialogs.chooser.answer(fileMode === FileDialog.SaveFile ? [selectedFile] : selectedFiles)
            onRejected: dialogs.cancel()
        }
    }
    FolderDialog {
        id: folder

        title: dialogs.chooser.question.title
        acceptLabel: dialogs.chooser.question.acceptLabel
        onAccepted: dialogs.chooser.answer([selectedFolder])
        onRejected: dialogs.cancel()
    }
    Connections {
        target: dialogs.chooser
        function onChanged() {
            const files = dialogs.files;
            const open = files.visible ? files : dialogs.saving?.visible ? dialogs.saving : folder.visible ? folder : null;
            if (dialogs.chooser.asking === FileChooser.Nothing)
                return open?.close();
            if (open)
                return dialogs.bringBack(open);
            const start = dialogs.chooser.question.start;
            const starts = String(start) !== "";
            // The dialog lies before the window in which the user has asked for it.
            const parentWindow = files.parentWindow = folder.parentWindow = Keyboard.window() ?? dialogs.Window.window;
            switch (dialogs.chooser.asking) {
            case FileChooser.ForFile:
            case FileChooser.ForFiles:
                files.fileMode = dialogs.chooser.asking === FileChooser.ForFile ? FileDialog.OpenFile : FileDialog.OpenFiles;
                if (starts)
                    files.currentFolder = start;
                return files.open();
            case FileChooser.ForName:
                dialogs.saving?.destroy();
                dialogs.saving = kind.createObject(dialogs, {
                    parentWindow,
                    fileMode: FileDialog.SaveFile
                }) as FileDialog;
                if (starts) {
                    dialogs.saving.currentFolder = String(start).replace(/[^/]*$/, ""); // Plasma takes only the name from that
                    dialogs.saving.selectedFile = start;
                }
                return dialogs.saving.open();
            case FileChooser.ForFolder:
                if (starts)
                    folder.currentFolder = start;
                return folder.open();
            }
        }
    }
}
