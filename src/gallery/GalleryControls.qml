import QtQuick
import Pelora.Gallery

// What the window has for the gallery beside its search.
Row {
    id: controls

    required property FilterViewModel view

    spacing: 12

    FilterButton { view: controls.view }
    SortButton { view: controls.view }
}
