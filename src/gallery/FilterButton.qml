import QtQuick
import Pelora.Ui
import Pelora.Gallery

// Opens the filter panel, and says how many filters are in force.
PlainButton {
    id: button

    required property FilterViewModel view

    symbol: "line.3.horizontal.decrease"
    text: view.active.length ? "Filters " + view.active.length : "Filters"
    color: popover.visible || view.active.length ? PeloraTheme.rose : PeloraTheme.secondary
    tip: popover.visible ? "Hide filters" : "Show filters"
    onClicked: popover.visible ? popover.close() : popover.open()

    Popover {
        id: popover

        title: "Filters"
        exit: null // it goes with its button when another page comes, and only a closed one gives the keyboard back
        implicitWidth: 500
        padding: 0
        color: PeloraTheme.inspector

        FilterView {
            view: button.view
            onClosed: popover.close()
        }
    }
}
