import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// The row above the gallery or an item: the way back and to the next one, what is searched for, and in which order.
Item {
    id: navigation

    required property RootViewModel root

    implicitHeight: row.implicitHeight + 16
    visible: root.search.offered || root.pages.controls.view !== null

    GridLayout {
        id: row

        // Each stands in a line of its own where one line would leave the search field too little.
        readonly property bool stacked: {
            let taken = search.visible ? 80 : 0;
            for (let i = 0; i < children.length; ++i) {
                const item = children[i];
                if (item !== search && item.implicitWidth && item.visible)
                    taken += item.implicitWidth + columnSpacing;
            }
            return taken > width;
        }

        anchors.fill: parent
        anchors.margins: 8
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        columns: stacked ? 1 : -1
        columnSpacing: 12
        rowSpacing: 8

        ReturnButton { view: navigation.root.central }
        SearchField {
            id: search

            Layout.fillWidth: true
            Layout.maximumWidth: 340
            visible: view.offered
            view: navigation.root.search
            onAccepted: navigation.root.central.keyboardAsked() // for what was found
            Keys.onDownPressed: accepted()
        }
        PageLoader {
            visible: page.view !== null
            page: navigation.root.pages.controls
        }
        Item {
            Layout.fillWidth: true
            visible: !row.stacked
        }
        StepButtons { view: navigation.root.central }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            visible: navigation.root.trash.offered
            enabled: navigation.root.trash.enabled
            text: "Empty Trash…"
            onClicked: navigation.root.trash.ask()
        }
        Row {
            visible: actions.count
            spacing: 12

            Repeater {
                id: actions

                model: navigation.root.pages.actions

                PeloraButton {
                    required property var modelData // Choice

                    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
                    symbol: modelData.symbol
                    text: modelData.title
                    onClicked: modelData.choose()
                }
            }
        }
    }

    Connections {
        target: navigation.root.bus
        function onPeloraSearch() {
            if (!search.visible)
                return;
            search.forceActiveFocus(Qt.ShortcutFocusReason);
            search.selectAll();
        }
    }
}
