pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing
import Pelora.App

// The row at the top of the central column: where the user is, and what concerns the whole window, in the widest form that fits.
Item {
    id: header

    required property RootViewModel root
    readonly property NavigationViewModel view: root.navigation
    property int form: 0 // 1: it has short names. 2: the tabs are symbols, too. 3: they have a row of their own.
    property bool fitting: false

    // Tries the wide forms first, which are never drawn if they are too wide. The place needs no more than the beginning and end of
    // its name.
    function fit() {
        fitting = true;
        for (form = 0;; ++form) {
            tabs.forceLayout();
            buttons.forceLayout();
            const name = (form ? 0 : program.implicitWidth + place.spacing) + Math.min(title.implicitWidth, 80);
            if (form === 3 || place.x + name <= place.end || (form === 2 && places.width === places.contentWidth))
                break;
        }
        fitting = false;
    }
    // What has changed shows in the widths only when everybody has heard of it.
    function fitSoon() {
        if (!fitting)
            changes.start();
    }

    implicitHeight: form === 3 ? places.y + places.height + 6 : line.height
    onWidthChanged: fit()

    WindowTitleBar { }
    Item {
        id: line

        width: parent.width
        height: 46
    }
    Timer {
        id: changes

        interval: 0
        onTriggered: header.fit()
    }
    SymbolButton {
        id: sidebar

        x: 8
        anchors.verticalCenter: line.verticalCenter
        visible: !header.view.sidebarVisible
        symbol: "sidebar.left"
        tip: "Show Sidebar"
        onClicked: header.view.sidebarVisible = true
    }
    RowLayout {
        id: place

        readonly property real end: header.form === 3 ? buttons.x - 8 : places.x - (header.form ? 8 : 12)

        x: sidebar.visible ? sidebar.x + sidebar.width + 2 : 14
        width: Math.max(0, end - x)
        height: line.height
        visible: width > 0 // or it would draw the name over the buttons
        spacing: 6
        Tip.text: "Pelora › " + header.view.title
        onXChanged: header.fitSoon()

        Row {
            id: program

            visible: !header.form
            spacing: 6

            Text {
                text: "Pelora Studio"
                font.pixelSize: 12
                font.weight: Font.DemiBold
                color: PeloraTheme.text
            }
            Symbol {
                anchors.verticalCenter: parent.verticalCenter
                name: "chevron.right"
                size: 9
                color: PeloraTheme.secondary
            }
        }
        PeloraText {
            id: title

            Layout.fillWidth: !spinner.visible
            text: header.view.title
            elide: Text.ElideMiddle
            font.pixelSize: 12
            font.weight: Font.Medium
            color: PeloraTheme.text
            onImplicitWidthChanged: header.fitSoon()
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
    SidewaysFlickable {
        id: places

        readonly property real end: header.form === 3 ? header.width - 8 : buttons.x - 6

        x: end - width
        y: header.form === 3 ? line.height - 2 : (line.height - height) / 2
        width: Math.max(0, Math.min(contentWidth, end - place.x))
        height: tabs.height
        contentWidth: balance.visible ? balance.x + balance.width : tabs.implicitWidth
        onXChanged: header.fitSoon()

        TabStrip {
            id: tabs

            tabs: header.view.tabs
            compact: header.form >= 2
        }
        CreditBalanceBadge {
            id: balance

            x: tabs.implicitWidth + 12
            anchors.verticalCenter: parent.verticalCenter
            view: header.root.payment.balance
        }
    }
    Row {
        id: buttons

        anchors.right: parent.right
        anchors.rightMargin: 8
        anchors.verticalCenter: line.verticalCenter
        spacing: 2

        Repeater {
            model: header.root.pages.buttons

            PageLoader {
                id: leading

                required property var modelData // Page

                anchors.verticalCenter: parent?.verticalCenter
                page: modelData

                Binding { // whoever brings a button has a short form of it, too
                    target: leading.item
                    property: "compact"
                    value: header.form > 0
                }
            }
        }
        SymbolButton {
            anchors.verticalCenter: parent.verticalCenter
            symbol: "gearshape"
            tip: "Settings · Ctrl+,"
            Accessible.name: "Settings"
            onClicked: header.root.settingsTabs.show()
        }
        SymbolButton {
            id: appearance

            anchors.verticalCenter: parent.verticalCenter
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
            anchors.verticalCenter: parent.verticalCenter
            symbol: "sidebar.right"
            tip: "Inspector · Ctrl+Alt+I"
            Accessible.name: "Show or hide the Inspector"
            onClicked: header.root.inspector.toggle()
        }
    }
}
