import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery

// A sheet for ticking items of the library. What is ticked counts at once, so it is only closed.
T.Popup {
    id: sheet

    required property MediaChooserModel items

    parent: T.Overlay.overlay
    anchors.centerIn: parent
    width: 420
    height: 340
    modal: true
    focus: true
    closePolicy: T.Popup.CloseOnEscape

    contentItem: MediaChooser {
        items: sheet.items
        onDone: sheet.close()
    }
    background: PeloraPresented { radius: 10 }
}
