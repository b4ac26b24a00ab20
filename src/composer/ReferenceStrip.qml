pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Composer

// The images attached to the prompt, side by side.
SidewaysFlickable {
    id: strip

    required property Composer composer
    readonly property ReferencesViewModel view: composer.references

    implicitHeight: contentWidth > width ? 48 : 42 // the scroll bar covers no chip
    contentWidth: chips.width
    T.ScrollBar.horizontal: PeloraScrollBar { }
    Accessible.role: Accessible.List
    Accessible.name: "References"

    Row {
        id: chips

        spacing: 8

        Repeater {
            model: strip.view.chips

            ReferenceChip {
                id: chip

                view: strip.view.chips
                onNamingAsked: {
                    strip.view.naming.begin(assetID);
                    naming.parent = chip;
                    naming.open();
                }
            }
        }
    }
    Popover {
        id: naming

        title: strip.view.naming.title
        implicitWidth: 300
        padding: 14
        onOpened: panel.takeKeyboard()

        ReferenceNameView {
            id: panel

            view: strip.view.naming
            onDone: naming.close()
        }
    }
}
