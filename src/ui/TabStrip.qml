pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// The views between which a part of a window switches.
Rectangle {
    id: strip

    required property var tabs // Choice
    property bool compact: false // symbols only
    property bool quiet: false // it shows where the keyboard is only once somebody presses Tab

    // For the chosen tab, as a window opens.
    function takeKeyboard() {
        quiet = !Keyboard.pressedLast();
        row.children[tabs.findIndex(tab => tab.selected)]?.forceActiveFocus();
    }
    // Gives it its width at once, which a row does only later.
    function forceLayout() {
        row.forceLayout();
    }

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 30
    radius: 4
    color: PeloraTheme.sidebar

    Row {
        id: row

        x: 2
        y: 2
        spacing: 2

        Repeater {
            model: strip.tabs.length // a tab stays the same, with pointer and keyboard on it, when another is chosen

            T.TabButton {
                id: tab

                required property int index
                readonly property var choice: strip.tabs[index] ?? strip.tabs[0] // this one may be about to go

                implicitWidth: implicitContentWidth + 16
                implicitHeight: 26
                autoExclusive: false
                checkable: false
                checked: choice.selected
                font.family: PeloraTheme.body.family
                font.pixelSize: 11
                font.weight: checked ? Font.Medium : Font.Normal
                focusPolicy: Qt.TabFocus
                Accessible.name: choice.title
                Accessible.selected: checked
                Tip.text: choice.title + (choice.keys ? " · " + choice.keys : "")
                Keys.onReturnPressed: clicked()
                Keys.onEnterPressed: clicked()
                onClicked: choice.choose()

                contentItem: AccentIconLabelStyle {
                    symbol: tab.choice.symbol
                    text: strip.compact ? "" : tab.choice.title
                    font: tab.font
                    color: tab.checked ? PeloraTheme.rose : PeloraTheme.text
                    symbolColor: color
                }
                background: Rectangle {
                    radius: 3
                    color: tab.checked || hover.inside ? PeloraTheme.selection : "transparent"
                    border.width: tab.checked ? 1 : 0
                    border.color: Qt.alpha(PeloraTheme.rose, 0.7)

                    FocusRing { visible: tab.activeFocus && (!strip.quiet || Keyboard.tabbed) }
                }

                QuietHover { id: hover }
            }
        }
    }
}
