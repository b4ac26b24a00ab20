pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Gallery

// What is kept of one kind, such as contact sheets: cards side by side, or what is said without any.
FocusScope {
    id: browser

    required property CardBrowser view
    readonly property real gap: 8
    readonly property real room: width - 28 + gap // with a gap after the last card, too

    clip: true
    Accessible.role: Accessible.List
    Accessible.name: view.things
    Keys.onPressed: event => event.accepted = scroller.press(event.key)

    Binding {
        target: browser.view
        property: "columns"
        value: Math.floor(browser.room / (250 + browser.gap))
    }
    CardMakers {
        id: makers

        x: 14
        y: 14
        visible: browser.view.makers.length && browser.view.makersOffered && !browser.view.emptyTitle
        view: browser.view
    }
    ListView {
        id: lines

        readonly property real cardWidth: Math.min(320, Math.floor(browser.room / browser.view.columns) - browser.gap)

        anchors.fill: parent
        anchors.topMargin: makers.visible ? makers.y + makers.height + browser.gap : 0
        clip: true
        topMargin: makers.visible ? 14 - browser.gap : 14
        bottomMargin: 14
        spacing: 12
        visible: !browser.view.emptyTitle
        pixelAligned: true
        boundsBehavior: Flickable.StopAtBounds
        model: browser.view.lines
        cacheBuffer: 0 // Qt would warn of a line that it is still making ahead as the list becomes empty
        T.ScrollBar.vertical: PeloraScrollBar { }

        TabScroller {
            view: lines
            margin: 42 // so that there is always a next line to lead to
        }

        delegate: RowLayout {
            id: line

            required property var cards // QList<SavedCard>

            spacing: browser.gap
            // Qt 6.8 takes `x` for its own.
            transform: Translate { x: 14 } // qmllint disable

            Repeater {
                model: line.cards.length

                SavedCardView {
                    id: card

                    required property int index

                    Layout.preferredWidth: lines.cardWidth
                    Layout.fillHeight: true
                    view: browser.view
                    saved: line.cards[Math.min(index, line.cards.length - 1)] // of the last ones, some are about to go
                    onRenameAsked: button => {
                        naming.parent = button;
                        browser.view.beginRename(saved);
                    }
                    onMenuAsked: atPointer => {
                        const choices = browser.view.menu(saved);
                        naming.parent = card;
                        if (atPointer)
                            menu.openAtPointer(choices);
                        else
                            menu.openAt(card, 20, 20, choices);
                    }
                }
            }
        }
    }
    WheelScroller {
        id: scroller

        view: lines
    }
    Connections {
        target: browser.view
        function onRenaming(name) {
            naming.ask(name);
        }
    }
    ChoiceMenu { id: menu }
    Column {
        anchors.centerIn: parent
        visible: browser.view.emptyTitle
        spacing: 14

        QuietEmptyState {
            anchors.horizontalCenter: parent.horizontalCenter
            title: browser.view.emptyTitle
            message: browser.view.emptyMessage
        }
        CardMakers {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: browser.view.makersOffered
            view: browser.view
            alone: true
        }
    }
    NamePopover {
        id: naming

        title: browser.view.renameTitle
        needsText: true
        onSaved: name => {
            if (browser.view.rename(name))
                close();
        }
    }
}
