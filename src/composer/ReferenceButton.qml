import QtQuick
import Pelora.Ui
import Pelora.Composer

// Opens the panel from which images are attached to the prompt.
PeloraButton {
    id: button

    required property Composer composer
    property bool compact: false // there is little room

    implicitHeight: 28
    font.pixelSize: 11
    text: compact ? "" : "Reference"
    symbol: "photo.badge.plus"
    tip: "Attach images from your library or import files. Use @names in the prompt."
    enabled: !composer.references.importing
    Accessible.name: "Reference"
    onClicked: popover.visible ? popover.close() : popover.open()

    Popover {
        id: popover

        title: "Attach References"
        implicitWidth: 640
        padding: 14
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Regular

        AttachReferencesView {
            view: button.composer.references
            onDone: popover.close()
        }
    }
}
