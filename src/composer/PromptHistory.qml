pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Composer

// The panel with the prompts that were saved or sent before.
Popover {
    id: panel

    required property PromptHistoryViewModel view
    property int reason: Qt.PopupFocusReason

    title: "Prompt History"
    implicitWidth: 360
    gutter: 10
    implicitHeight: Math.min(topPadding + implicitContentHeight + bottomPadding, 380)
    onAboutToShow: {
        reason = Keyboard.pressedLast() ? Qt.TabFocusReason : Qt.PopupFocusReason;
        view.open();
    }
    onOpened: {
        if (save.enabled || !view.empty) // or Qt 6.8 finds something outside of the panel
            (save.enabled ? save : save.nextItemInFocusChain()).forceActiveFocus(reason);
    }

    Column {
        spacing: 1

        MenuRow {
            id: save

            width: parent.width
            symbol: "plus"
            text: "Save This Prompt"
            enabled: panel.view.savable
            onClicked: {
                panel.view.save();
                panel.close();
            }
        }
        MenuHeading {
            visible: saved.count
            title: "Saved"
        }
        Repeater {
            id: saved

            model: panel.view.saved

            Row {
                id: line

                required property earlierPrompt row

                width: parent.width
                spacing: 2

                MenuRow {
                    width: parent.width - 24
                    text: line.row.title
                    onClicked: {
                        panel.view.use(line.row);
                        panel.close();
                    }
                }
                SymbolButton {
                    anchors.verticalCenter: parent.verticalCenter
                    side: 22
                    size: 10
                    symbol: "xmark"
                    symbolColor: PeloraTheme.secondary
                    tip: "Remove this saved prompt"
                    onClicked: {
                        if (visualFocus)
                            nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason);
                        panel.view.remove(line.row);
                    }
                    onDoubleClicked: {} // the next prompt has taken the place of this one by then
                }
            }
        }
        MenuHeading {
            visible: panel.view.recent.length
            title: "Recent"
        }
        Repeater {
            model: panel.view.recent

            MenuRow {
                required property earlierPrompt modelData

                width: parent.width
                text: modelData.title
                onClicked: {
                    panel.view.use(modelData);
                    panel.close();
                }
            }
        }
        PeloraText {
            padding: 8
            visible: panel.view.empty
            text: "Prompts you save or use appear here."
            color: PeloraTheme.secondary
        }
    }
}
