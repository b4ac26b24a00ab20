import QtQuick
import QtQuick.Templates as T
import Pelora.Inspector

// The inspector as narrow and as wide as it gets, and as high as it needs.
T.ApplicationWindow {
    id: page

    required property Inspector inspector

    width: 640
    height: 1400

    Row {
        spacing: 40

        InspectorColumn {
            width: 280
            height: page.height
            inspector: page.inspector
        }
        InspectorColumn {
            width: 320
            height: page.height
            inspector: page.inspector
        }
    }
}
