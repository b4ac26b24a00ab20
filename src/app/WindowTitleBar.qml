import QtQuick

// Lies behind the rows at the top of the window, which answer a double click as its title bar does.
Item {
    anchors.fill: parent

    TapHandler {
        onDoubleTapped: {
            const window = parent.Window.window;
            if (window.visibility === Window.Maximized)
                window.showNormal();
            else
                window.showMaximized();
        }
    }
}
