pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Comparison

// The saved contact sheets: cards side by side, or what is said without any.
FocusScope {
    id: browser

    required property SheetBrowserViewModel view
    readonly property real gap: 8
    readonly property real room: width - 28 + gap // with a gap after the last card, too

    clip: true
    Accessible.role: Accessible.List
    Accessible.name: "Contact Sheets"
    Keys.onPressed: event => event.accepted = scroller.press(event.key)

    Binding {
        target: browser.view
        property: "columns"
        value: Math.floor(browser.room / (250 + browser.gap))
    }
    ListView {
        id: lines

        readonly property real cardWidth: Math.min(320, Math.floor(browser.room / browser.view.columns) - browser.gap)

        anchors.fill: parent
        topMargin: 14
        bottomMargin: 14
        spacing: 12
        visible: !browser.view.emptyTitle
        pixelAligned: true
        boundsBehavior: Flickable.StopAtBounds
        model: browser.view.lines
        T.ScrollBar.vertical: PeloraScrollBar { }

        TabScroller {
            view: lines
            margin: 30 // so that there is always a next line to lead to
        }

        delegate: RowLayout {
            id: line

            required property var cards // QList<SheetCard>

            x: 14
            spacing: browser.gap

            Repeater {
                model: line.cards.length

                SheetCardView {
                    id: card

                    required property int index

                    Layout.preferredWidth: lines.cardWidth
                    Layout.fillHeight: true
                    view: browser.view
                    sheet: line.cards[index]
                    onRenameAsked: button => {
                        naming.parent = button;
                        browser.view.beginRename(sheet);
                    }
                    onMenuAsked: atPointer => {
                        const choices = browser.view.menu(sheet);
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
        function onRenaming() {
            naming.open();
        }
    }
    ChoiceMenu { id: menu }
    QuietEmptyState {
        anchors.centerIn: parent
        visible: title
        title: browser.view.emptyTitle
        message: browser.view.emptyMessage
    }
    Popover {
        id: naming

        function save() {
            if (browser.view.rename())
                close();
        }

        implicitWidth: 320
        padding: 14
        onOpened: {
            name.forceActiveFocus(Qt.PopupFocusReason);
            name.selectAll();
        }

        ColumnLayout {
            spacing: 10

            PeloraText {
                text: "Rename Contact Sheet"
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraField {
                id: name

                Layout.fillWidth: true
                text: browser.view.name
                placeholderText: "Name"
                onTextEdited: browser.view.name = text
                onAccepted: naming.save()
            }
            RowLayout {
                Layout.alignment: Qt.AlignRight
                spacing: 8

                PeloraButton {
                    text: "Cancel"
                    onClicked: naming.close()
                }
                PeloraButton {
                    text: "Save"
                    prominent: true
                    enabled: browser.view.named
                    onClicked: naming.save()
                }
            }
        }
    }
}
