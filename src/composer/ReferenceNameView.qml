import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// Names an attached image.
ColumnLayout {
    id: panel

    required property ReferenceNameViewModel view

    signal done

    function save() {
        if (view.save())
            done();
    }

    function takeKeyboard() {
        name.forceActiveFocus(Qt.PopupFocusReason);
        name.selectAll();
    }

    spacing: 10

    PeloraText {
        text: panel.view.title
        font: PeloraTheme.headline
        Accessible.role: Accessible.Heading
    }
    PeloraText {
        Layout.fillWidth: true
        text: panel.view.file
        elide: Text.ElideMiddle
    }
    PeloraField {
        id: name

        Layout.fillWidth: true
        focus: true
        text: panel.view.label
        placeholderText: "Name, e.g. Food Photo"
        onTextEdited: panel.view.label = text
        onAccepted: panel.save()
    }
    PeloraText {
        Layout.fillWidth: true
        text: panel.view.mention
        elide: Text.ElideRight
        color: PeloraTheme.secondary
    }
    RowLayout {
        spacing: 8

        PeloraText { text: "Role" }
        DropdownButton {
            text: panel.view.role
            Accessible.name: "Role: " + text
            onOpening: choices = panel.view.roles()
        }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: panel.view.error
        wrapMode: Text.Wrap
        color: PeloraTheme.warning
        Accessible.role: Accessible.Notification
    }
    RowLayout {
        Layout.alignment: Qt.AlignRight
        spacing: 8

        PeloraButton {
            text: "Cancel"
            onClicked: panel.done()
        }
        PeloraButton {
            text: "Save"
            prominent: true
            onClicked: panel.save()
        }
    }
}
