pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

// A menu: of the entries that it is given as it opens (`Choice`), or of those that stand in it.
T.Menu {
    id: menu

    property real minimumWidth: 0
    property bool submenu: false
    property var later: [] // the entries of a submenu that nobody has pointed at yet: it may have hundreds
    property bool tickColumn: false
    property bool symbolColumn: false
    property Item home // where the menu was made: what it was opened at last may be gone

    // Under the button that was pressed, or above it where there is no room; at least as wide. Without choices nothing opens.
    function openUnder(item, choices) {
        if (!choices.length)
            return;
        fill(choices);
        minimumWidth = item.width;
        list.forceLayout();
        const under = item.height + 4;
        const room = item.T.Overlay.overlay.height - margins - item.mapToItem(null, 0, under).y;
        popup(item, 0, height > room ? -height - 4 : under);
    }
    function openAtPointer(choices) {
        fill(choices);
        parent = home;
        popup();
    }
    // For the menu key
    function openAt(item, x, y, choices) {
        fill(choices);
        popup(item, x, y);
    }
    function chooseFirst() {
        let first = 0;
        while (first < count && !(itemAt(first) as ChoiceMenuItem)?.enabled)
            ++first;
        currentIndex = first < count ? first : -1;
    }
    function unfold() {
        if (later.length)
            fill(later);
        later = [];
    }
    function fill(choices) {
        while (count) {
            if (menuAt(0))
                removeMenu(menuAt(0));
            else
                removeItem(itemAt(0));
        }
        tickColumn = choices.some(choice => choice.selected);
        symbolColumn = choices.some(choice => choice.symbol);
        for (const choice of choices) {
            if (!choice.title) {
                addItem(line.createObject(list));
            } else if (choice.choices.length) {
                addMenu(Qt.createComponent("ChoiceMenu.qml").createObject(menu,
                    {title: choice.title, submenu: true, enabled: choice.enabled, later: choice.choices}));
                itemAt(count - 1).symbol = choice.symbol;
            } else {
                const item = entry.createObject(list, {text: choice.title, ticked: choice.selected, enabled: choice.enabled,
                    symbol: choice.symbol, keys: choice.keys, detail: choice.detail, destructive: choice.destructive});
                item.triggered.connect(() => choice.choose());
                addItem(item);
            }
        }
    }

    implicitWidth: Math.max(minimumWidth, Math.min(list.widest + leftPadding + rightPadding, 480))
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    height: Math.min(implicitHeight, (T.Overlay.overlay?.height ?? Infinity) - 2 * margins)
    padding: 5
    margins: 6
    overlap: 2
    modal: !submenu // the click that dismisses the menu does nothing else
    dim: false
    delegate: ChoiceMenuItem { }
    Component.onCompleted: home = parent
    onCurrentIndexChanged: (menuAt(currentIndex) as ChoiceMenu)?.unfold()
    onAboutToShow: {
        unfold();
        if (!submenu)
            MenuWatch.menuOpened(menu);
    }
    onOpened: {
        if (Keyboard.pressedLast() && currentIndex < 0) // the first entry is ready for Return
            chooseFirst();
    }
    onAboutToHide: {
        if (!submenu)
            MenuWatch.menuClosed(menu);
    }

    contentItem: ListView {
        id: list

        property real widest: {
            let width = 0;
            for (let i = 0; i < menu.count; ++i)
                width = Math.max(width, menu.itemAt(i).implicitWidth);
            return width;
        }

        implicitHeight: contentHeight
        model: menu.contentModel
        currentIndex: menu.currentIndex
        highlightMoveDuration: 0
        interactive: contentHeight > height
        clip: interactive
        boundsBehavior: Flickable.StopAtBounds
        // Alt closes a menu. While a screen reader runs, the Alt of Alt+F comes only after that has opened one.
        Keys.onPressed: event => event.accepted = event.key === Qt.Key_Alt
        T.ScrollBar.vertical: PeloraScrollBar { }

        // On its way into an open submenu the pointer passes other entries, which would close that. Until it rests they don't
        // feel it. When a key closes the submenu, they do only once the pointer moves, or the next key would go on from there.
        Item {
            id: cover

            readonly property bool open: (menu.menuAt(menu.currentIndex) as T.Menu)?.visible ?? false

            z: 1
            width: list.width
            height: list.contentHeight
            visible: false
            onOpenChanged: visible = open || Keyboard.pressedLast()

            HoverHandler {
                id: passing

                readonly property point place: point.position // `point` itself changes with each frame
                property bool inside: false // a pointer that rests where a key opens the submenu hasn't moved

                blocking: true
                onHoveredChanged: inside = false
                onPlaceChanged: {
                    if (!cover.open)
                        cover.visible = false;
                    else if (inside)
                        rest.restart();
                    inside = true;
                }
            }
            Timer {
                id: rest

                interval: 200
                onTriggered: {
                    const row = list.indexAt(passing.place.x, passing.place.y);
                    if (passing.hovered && row !== menu.currentIndex && (menu.itemAt(row) as T.MenuItem)?.enabled) {
                        menu.menuAt(menu.currentIndex).close();
                        cover.visible = false;
                    }
                }
            }
        }
    }
    background: PeloraPresented { }

    Component {
        id: entry

        ChoiceMenuItem { }
    }
    Component {
        id: line

        ChoiceMenuLine { }
    }
}
