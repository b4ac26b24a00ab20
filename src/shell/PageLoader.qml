import QtQuick

// Shows a page, if it is given one.
Loader {
    id: loader

    required property var page // Page
    readonly property QtObject view: page.view

    onViewChanged: {
        if (view)
            setSource(page.file, { view: view });
        else
            source = "";
    }
}
