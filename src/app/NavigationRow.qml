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

    RowLayout {
        id: row

        anchors.fill: parent
        anchors.margins: 8
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        spacing: 12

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
        Item { Layout.fillWidth: true }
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
