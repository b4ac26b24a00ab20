import QtQuick
import Pelora.Ui
import Pelora.Shell

// Holds the panel that an action has opened, until it has faded.
Popover {
    id: popover

    required property ActionPanels panels

    function openBeside(button) {
        parent = button;
        panel.setSource(panels.page.file, { view: panels.page.view });
        open();
    }

    title: (panel.item as PanelPage)?.title ?? ""
    edge: Qt.LeftEdge
    padding: 14
    rightPadding: 0
    gutter: 14
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Regular
    onAboutToHide: panels.close()
    onClosed: panels.forget()

    Loader {
        id: panel

        Connections {
            target: popover.panels
            function onChanged() {
                if (popover.panels.action < 0)
                    popover.close();
                if (!popover.panels.page.view)
                    panel.source = "";
            }
        }
    }
}
