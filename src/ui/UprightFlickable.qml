import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A column that scrolls where it lacks room. What Tab leads to comes into sight.
Flickable {
    id: view

    clip: true
    boundsBehavior: Flickable.StopAtBounds
    T.ScrollBar.vertical: PeloraScrollBar { }

    TabScroller {
        view: view
        margin: 8
    }
}
