pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.References

// The saved references of a project, or the global ones, as cards under their kinds.
FocusScope {
    id: browser

    required property SavedReferenceBrowserViewModel view
    property bool embedded: false // in a panel, which has no search field for it

    Binding { target: browser.view; property: "listing"; value: browser.visible }
    Binding { target: browser.view; property: "columns"; value: grid.columns }
    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 14
        anchors.bottomMargin: 0
        spacing: 12

        RowLayout {
            visible: browser.embedded
            spacing: 8

            PeloraField {
                Layout.fillWidth: true
                Layout.maximumWidth: 300
                text: browser.view.search
                placeholderText: "Search references"
                onTextEdited: browser.view.search = text
                Keys.onDownPressed: grid.forceActiveFocus(Qt.TabFocusReason)
            }
            Item { Layout.fillWidth: true }
            PeloraButton {
                text: "Add New Reference"
                symbol: "plus"
                onClicked: browser.view.add()
            }
        }
        PeloraText {
            Layout.topMargin: 20
            Layout.bottomMargin: 20
            visible: browser.view.nothingFound
            text: "No matching references"
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        FocusScope {
            id: grid

            property Item currentCard
            readonly property real gap: 10
            readonly property int columns: Math.max(1, Math.floor((width + gap) / (188 + gap)))
            readonly property real cardWidth: Math.min(250, Math.floor((width + gap) / columns - gap))

            Layout.fillWidth: true
            Layout.fillHeight: true
            focus: true
            activeFocusOnTab: true
            Accessible.role: Accessible.List
            Accessible.name: "References"
            Keys.onPressed: event => {
                event.accepted = browser.view.press(event.key) || scroller.press(event.key);
            }

            ListView {
                id: list

                anchors.fill: parent
                anchors.rightMargin: -14
                bottomMargin: 12
                spacing: grid.gap
                model: browser.view.lines
                clip: true
                reuseItems: true
                boundsBehavior: Flickable.StopAtBounds
                T.ScrollBar.vertical: PeloraScrollBar { }

                delegate: SavedReferenceLine {
                    view: browser.view
                    columns: grid.columns
                    cardWidth: grid.cardWidth
                    ringed: grid.activeFocus && Keyboard.tabbed
                    onPressed: grid.forceActiveFocus(Qt.MouseFocusReason)
                    onEntered: card => grid.currentCard = card
                }
            }
            WheelScroller {
                id: scroller

                view: list
            }
            MenuKeys {
                target: grid
                onActivated: {
                    const choices = browser.view.focusedMenu();
                    if (choices.length)
                        menu.openAt(grid.currentCard, 20, 20, choices);
                }
            }
            ChoiceMenu { id: menu }
        }
    }
    Connections {
        target: browser.view
        function onReached(line) {
            if (line)
                list.positionViewAtIndex(line, ListView.Contain);
            else
                list.positionViewAtBeginning();
        }
    }
}
