import QtQuick
import Pelora.Ui
import Pelora.Gallery

// A sheet for ticking items of the library. What is ticked counts at once, so it is only closed.
Sheet {
    id: sheet

    required property MediaChooserModel items

    implicitWidth: 420
    implicitHeight: 340
    padding: 0

    contentItem: MediaChooser {
        items: sheet.items
        onDone: sheet.close()
        Accessible.role: Accessible.Dialog
        Accessible.name: sheet.items.title
    }
}
