import QtQuick
import Pelora.Ui

// What an `Announcer` says. A screen reader speaks a notification that appears, but no text that changes, so each message gets an
// item of its own. Nobody sees it.
Item {
    id: announcements

    required property Announcer announcer

    Component {
        id: notification

        Item {
            required property string message

            visible: false
            Accessible.role: Accessible.Notification
            Accessible.name: message
        }
    }
    Connections {
        target: announcements.announcer
        function onSaid(message) {
            const said = notification.createObject(announcements, { message: message });
            said.visible = true;
            said.destroy(10000); // the reader asks for its text after a while
        }
    }
}
