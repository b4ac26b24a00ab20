import QtQuick
import Pelora.References
import Pelora.Composer

// The field for the prompt or the command.
FocusScope {
    id: field

    required property Composer composer
    readonly property PromptViewModel view: composer.prompt
    property alias box: editor.box
    property Item bar: field // around the text and its controls

    implicitHeight: editor.implicitHeight + 10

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
        onTextChanged: field.view.text = text
        onSubmitted: field.composer.submit.run()
        onAimed: field.view.stay()
    }
    Connections {
        target: field.composer.submit

        function onCarriedOut() {
            field.view.goOn(editor, field.bar);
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
