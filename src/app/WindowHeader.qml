pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.App

// The row at the top of the central column: where the user is, and what concerns the whole window.
Item {
    id: header

    required property RootViewModel root
    readonly property NavigationViewModel view: root.navigation
    readonly property bool compact: width - 28 < 570

    implicitHeight: 46

    WindowTitleBar { }
    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: header.view.sidebarVisible ? 14 : 8
        anchors.rightMargin: 8
        spacing: 2

        SymbolButton {
            visible: !header.view.sidebarVisible
            symbol: "sidebar.left"
            tip: "Show Sidebar"
            onClicked: header.view.sidebarVisible = true
        }
        RowLayout {
            Layout.fillWidth: true
            Layout.rightMargin: header.compact ? 6 : 10
            spacing: 6
            Tip.text: "Pelora › " + header.view.title

            Text {
                visible: !header.compact
                text: "Pelora Studio"
                font.pixelSize: 12
                font.weight: Font.DemiBold
                color: PeloraTheme.text
            }
            Symbol {
                visible: !header.compact
                name: "chevron.right"
                size: 9
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: !spinner.visible
                text: header.view.title
                elide: Text.ElideMiddle
                font.pixelSize: 12
                font.weight: Font.Medium
                color: PeloraTheme.text
            }
            Spinner {
                id: spinner

                Layout.leftMargin: 4
                Layout.fillWidth: false
                visible: header.root.chooser.busy
                Tip.text: "Opening your workspace…"
            }
            Item {
                Layout.fillWidth: true
                visible: spinner.visible
            }
        }
        TabStrip {
            Layout.rightMargin: 4
            tabs: header.view.tabs
            compact: header.width - 28 < 540
        }
        CreditBalanceBadge {
            Layout.leftMargin: 6
            Layout.rightMargin: 4
            view: header.root.payment.balance
        }
        Repeater {
            model: header.root.pages.buttons

            PageLoader {
                id: leading

                required property var modelData // Page

                page: modelData

                Binding { // whoever brings a button has a short form of it, too
                    target: leading.item
                    property: "compact"
                    value: header.compact
                }
            }
        }
        SymbolButton {
            symbol: "gearshape"
            tip: "Settings · Ctrl+,"
            Accessible.name: "Settings"
            onClicked: header.root.settingsTabs.show()
        }
        SymbolButton {
            id: appearance

            symbol: PeloraTheme.dark ? "sun.max" : "moon"
            tip: header.root.appearance.switchTitle
            onClicked: header.root.appearance.switchOver()

            ChoiceMenu { id: appearances }
            MenuKeys {
                target: appearance
                onActivated: appearances.openAt(target, 0, target.height, header.root.appearance.menu())
            }
            MouseArea {
                anchors.fill: parent
                acceptedButtons: Qt.RightButton
                onClicked: appearances.openAtPointer(header.root.appearance.menu())
            }
        }
        SymbolButton {
            symbol: "sidebar.right"
            tip: "Inspector · Ctrl+Alt+I"
            Accessible.name: "Show or hide the Inspector"
            onClicked: header.root.inspector.toggle()
        }
    }
}
