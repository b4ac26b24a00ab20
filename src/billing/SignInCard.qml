import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// Asks for the e-mail address, and then for the link that comes there.
SettingsCard {
    id: card

    required property AccountViewModel view

    Row {
        spacing: 10

        RoseMark {
            anchors.verticalCenter: parent.verticalCenter
            width: 22
            height: 30
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            spacing: 2

            PeloraText {
                text: "Sign in to Pelora"
                font.pixelSize: PeloraTheme.title3.pixelSize
                font.weight: Font.DemiBold
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: "No password: we email you a link."
                color: PeloraTheme.secondary
            }
        }
    }
    SettingsText { text: card.view.introduction }
    RowLayout {
        width: parent.width
        spacing: 8

        PeloraField {
            Layout.fillWidth: true
            placeholderText: "you@example.com"
            inputMethodHints: Qt.ImhEmailCharactersOnly
            text: card.view.email
            Accessible.name: "Email address"
            onTextChanged: card.view.email = text
            Keys.onReturnPressed: event => event.accepted = event.isAutoRepeat // a held key sends one e-mail
            onAccepted: card.view.send()
        }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Regular
            text: "Email Me a Sign-In Link"
            prominent: true
            enabled: card.view.canSend
            onClicked: card.view.send()
        }
    }
    Rectangle {
        width: parent.width
        height: 1
        visible: card.view.awaitingLink
        color: PeloraTheme.border
    }
    SettingsText {
        visible: card.view.awaitingLink
        text: "Check your inbox. The link opens Pelora and finishes signing in; it works once. If it opened on another device, paste "
            + "it here."
    }
    RowLayout {
        width: parent.width
        visible: card.view.awaitingLink
        spacing: 8

        PeloraField {
            id: pasted

            Layout.fillWidth: true
            placeholderText: "Paste the sign-in link"
            onAccepted: {
                if (finish.enabled)
                    finish.clicked();
            }
        }
        PeloraButton {
            id: finish

            text: "Finish Sign-In"
            enabled: !card.view.busy && pasted.length
            onClicked: {
                const link = pasted.text;
                pasted.clear();
                card.view.finish(link);
            }
        }
    }
}
