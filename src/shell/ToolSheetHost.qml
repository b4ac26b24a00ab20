import QtQuick
import Pelora.Shell

// Shows the sheet in which clips or sounds are edited, until it has faded.
Loader {
    id: host

    required property ToolSheets sheets

    function follow() {
        if (sheets.page.view)
            setSource(sheets.page.file, { view: sheets.page.view });
        else
            source = "";
    }

    Component.onCompleted: follow()

    Connections {
        target: host.sheets
        function onChanged() {
            host.follow();
        }
    }
    Connections {
        target: host.item
        function onClosed() {
            host.sheets.forget();
        }
    }
}
