pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Inspector

// The generation history of an item.
FocusScope {
    id: page

    required property LineageViewModel view

    onVisibleChanged: {
        if (visible)
            list.focus = true; // and not the button above it
    }
    Keys.onEscapePressed: view.back()

    QuietEmptyState {
        anchors.centerIn: parent
        visible: !page.view.there
        title: "No lineage selected"
        message: "Select an asset to explore its history."
    }
    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 16
        visible: page.view.there
        spacing: 12

        PlainButton {
            symbol: "chevron.left"
            text: page.view.backTitle
            tip: "Return · Escape"
            color: PeloraTheme.rose
            onClicked: page.view.back()
        }
        Column {
            spacing: 3

            PeloraText {
                text: "Generation History"
                font.family: PeloraTheme.body.family
                font.pixelSize: 14
                font.weight: Font.Medium
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: "Click an image to inspect it. Double-click to open it."
                color: PeloraTheme.secondary
            }
        }
        ListView {
            id: list

            readonly property bool placed: height > 0 // which Qt 6.8 does only with the next frame

            function showOpened() {
                positionViewAtIndex(page.view.openedRow(), ListView.Center);
            }

            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            focus: true
            boundsBehavior: Flickable.StopAtBounds
            reuseItems: true
            spacing: 2
            model: page.view.items
            delegate: LineageRow {
                width: list.width - 12
                view: page.view
            }
            T.ScrollBar.vertical: PeloraScrollBar { }
            onPlacedChanged: Qt.callLater(showOpened) // qmllint disable

            TabScroller { view: list }
            Connections {
                target: page.view
                function onOpenedChanged() {
                    Qt.callLater(list.showOpened); // qmllint disable
                }
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: "Assets with multiple parents appear once. All direct relationships are listed in the inspector. "
                + "An item in Trash stays, marked; one deleted for good leaves its place, marked Deleted, "
                + "while anything made from it remains."
            wrapMode: Text.Wrap
            color: PeloraTheme.secondary
        }
    }
}
