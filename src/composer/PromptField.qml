import QtQuick
import Pelora.References
import Pelora.Composer

// The field for the prompt or the command.
FocusScope {
    id: field

    required property Composer composer
    readonly property PromptViewModel view: composer.prompt
    property alias box: editor.box
    // After an order the keyboard goes to the page, from which the first letter brings it back. That letter would reach no input
    // method, so whoever uses one stays here. The first key that means nothing in an empty text then only leads to the page.
    property bool stays

    function leave() {
        stays = false;
        focus = false;
        view.leave();
    }

    implicitHeight: editor.implicitHeight + 10
    onActiveFocusChanged: stays = false

    ComposerTextEditor {
        id: editor

        anchors.fill: parent
        anchors.topMargin: 5
        anchors.bottomMargin: 5
        focus: true
        text: field.view.text
        placeholderText: field.view.placeholder
        mentions: field.view.mentions
        editable: !field.composer.submit.interpreting
        returnSubmits: true
        onTextChanged: {
            field.stays = false;
            field.view.text = text;
        }
        onPressed: event => {
            const forPage = [Qt.Key_Space, Qt.Key_Delete, Qt.Key_Left, Qt.Key_Right, Qt.Key_Up, Qt.Key_Down];
            event.accepted = field.stays && forPage.includes(event.key);
            if (event.accepted)
                field.leave();
        }
        onSubmitted: field.composer.submit.run()
    }
    Connections {
        target: field.composer.submit

        function onCarriedOut() {
            field.stays = editor.composed && editor.activeFocus;
            if (!field.stays)
                field.leave();
        }
    }
    Connections {
        target: field.view

        function onFocusAsked() {
            editor.forceActiveFocus(Qt.ShortcutFocusReason);
        }
        function onBegun() {
            editor.forgetSteps();
        }
    }
}
