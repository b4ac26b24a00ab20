pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Shell

// Holds the window's sheets. The one in which clips or sounds are edited goes when it has faded.
Item {
    id: host

    required property Sheets sheets

    Repeater {
        model: host.sheets.standing

        PageLoader {
            required property var modelData // Page

            page: modelData
        }
    }
    PageLoader {
        id: tool

        page: host.sheets.tool
    }
    Connections {
        target: tool.item
        function onClosed() {
            host.sheets.forget();
        }
    }
}
