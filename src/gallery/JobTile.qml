import QtQuick
import Pelora.Jobs
import Pelora.Gallery

// The card of a job among the gallery's tiles.
JobPlaceholder {
    id: tile

    required property GalleryViewModel view
    required property Flickable scrolled
    required property bool hasKeyboard // the gallery

    jobs: view.jobs
    height: Math.round(width / 1.2) + 50
    tabbable: focused
    inSight: parent.y + y + height > scrolled.contentY && parent.y + y < scrolled.contentY + scrolled.height
    onPressed: view.focusCard(jobID, outputIndex)
    onOpened: view.openGeneration(jobID, outputIndex)
    onFocusedChanged: takeKeyboard()
    onHasKeyboardChanged: takeKeyboard()

    // From here the Tab key leads to its buttons.
    function takeKeyboard() {
        if (focused && hasKeyboard)
            forceActiveFocus();
    }
}
