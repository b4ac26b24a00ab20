import QtQuick
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// The settings for the account: signing in, or the balance with all that can be bought.
FocusScope {
    id: pane

    required property AccountViewModel view
    readonly property bool seen: Sight.seen

    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
    onSeenChanged: {
        if (seen)
            view.shown();
    }

    // What was bought further down arrives in the balance, which stands at the top.
    Connections {
        target: pane.view.arriving
        function onRevealedChanged() {
            if (pane.view.arriving.revealed)
                scroller.contentY = 0;
        }
    }
    SettingsPage {
        id: scroller

        width: parent.width
        height: Math.min(contentHeight, parent.height - (note.visible ? note.height : 0))

        OtherServiceCard {
            width: parent.width
            visible: pane.view.otherService
            view: pane.view
        }
        SignInCard {
            width: parent.width
            visible: pane.view.mustSignIn
            view: pane.view
        }
        AccountMissingCard {
            width: parent.width
            visible: pane.view.face === AccountViewModel.NotLoaded || pane.view.face === AccountViewModel.Locked
            view: pane.view
        }
        AccountCards {
            width: parent.width
            visible: pane.view.face === AccountViewModel.SignedIn
            view: pane.view
        }
    }
    // Below the cards, and always in sight: it answers buttons anywhere among them.
    Item {
        id: note

        y: scroller.height
        width: parent.width
        height: message.height + 24
        visible: pane.view.message

        Rectangle {
            width: parent.width
            height: 1
            visible: scroller.contentHeight > scroller.height
            color: PeloraTheme.border
        }
        Symbol {
            x: 20
            y: 9
            name: "info.circle"
            size: 12
            color: PeloraTheme.secondary
        }
        SelectableText {
            id: message

            x: 38
            y: 8
            width: parent.width - 58
            text: pane.view.message
            color: PeloraTheme.secondary
            Accessible.role: Accessible.Notification
        }
    }
}
