import QtQuick
import Pelora.Ui
import Pelora.Composer

// Has the prompt written anew by AI, takes that back, and offers earlier prompts.
Row {
    id: tools

    required property Composer composer
    required property bool compact
    readonly property PromptToolsViewModel view: composer.promptTools

    spacing: 8

    MagicChip {
        text: tools.compact ? "" : tools.view.title
        tip: tools.view.tip
        working: tools.view.busy
        enabled: tools.view.improvable
        Accessible.name: "Improve prompt with AI"
        onClicked: tools.view.improve()
    }
    PeloraButton {
        implicitHeight: 28
        font.pixelSize: 11
        visible: tools.view.undoable
        symbol: "arrow.uturn.backward"
        text: "Undo"
        tip: "Go back to the prompt as you wrote it"
        onClicked: {
            if (visualFocus)
                nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason);
            tools.view.undo();
        }
    }
    PeloraButton {
        implicitHeight: 28
        font.pixelSize: 11
        symbol: "clock.arrow.circlepath"
        text: tools.compact ? "" : "Prompt History"
        tip: "Prompt History: reuse a prompt you saved or used recently, or save the current one"
        Accessible.name: "Prompt History"
        onClicked: history.visible ? history.close() : history.open()

        PromptHistory {
            id: history

            view: tools.view.history
        }
    }
}
