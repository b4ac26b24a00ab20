import QtQuick
import Pelora.Ui

// A row that scrolls sideways where it lacks room. What Tab leads to comes into sight.
Flickable {
    id: view

    clip: contentWidth > width
    interactive: contentWidth > width // or a button in it would lose a click that moves a little
    flickableDirection: Flickable.HorizontalFlick
    boundsBehavior: Flickable.StopAtBounds

    TabScroller {
        id: scroller

        view: view
    }
    // Most mice have but one wheel.
    WheelHandler {
        enabled: view.contentWidth > view.width
        onWheel: event => scroller.scrollTo(view.contentX - event.angleDelta.y / 2, 0)
    }
}
