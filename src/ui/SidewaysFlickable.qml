import QtQuick

// A row that scrolls sideways where it lacks room. What Tab leads to comes into sight.
Flickable {
    id: view

    readonly property Item focused: Window.activeFocusItem

    function holds(item) {
        while (item && item !== contentItem)
            item = item.parent;
        return item !== null;
    }
    function scrollTo(x) {
        contentX = Math.max(0, Math.min(x, contentWidth - width));
    }

    clip: contentWidth > width
    flickableDirection: Flickable.HorizontalFlick
    boundsBehavior: Flickable.StopAtBounds
    onFocusedChanged: {
        if (!holds(focused))
            return;
        const left = contentItem.mapFromItem(focused, 0, 0).x;
        scrollTo(Math.min(left, Math.max(contentX, left + focused.width - width)));
    }

    // Most mice have but one wheel.
    WheelHandler {
        enabled: view.contentWidth > view.width
        onWheel: event => view.scrollTo(view.contentX - event.angleDelta.y / 2)
    }
}
