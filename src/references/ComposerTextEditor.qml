pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.References

// The text of a prompt. It is as high as its lines, up to `maxHeight`, and offers references when an "@" is typed.
FocusScope {
    id: editor

    property alias text: content.text
    property alias placeholderText: area.placeholderText
    property Mentions mentions // none: no menu
    property string spoken: "Ask Pelora or describe what you want to create" // its name for assistive technology
    property bool editable: true
    property bool returnSubmits: false // or else Return begins a new line, which it always does with Shift or Alt
    property real maxHeight: 85
    property real fontSize: 14
    property Item box: parent // around the text: a click there beside all controls is meant for the nearest place in the text

    property MentionMenu menu // made only where the user writes: dozens of such texts may stand in one panel

    signal submitted
    signal aimed // by a click into the box

    function forgetSteps() {
        content.forgetSteps();
    }
    function makeMenu() {
        if (!menu && mentions && area.activeFocus)
            menu = menuKind.createObject(editor, { area: area, content: content }) as MentionMenu;
    }
    function followMention() {
        if (content.beginsMention(area.cursorPosition))
            makeMenu();
        menu?.follow();
    }

    implicitHeight: Math.min(maxHeight, Math.max(18, Math.ceil(area.contentHeight)))

    MouseArea {
        property point start
        property bool selects

        function place(mouse) {
            const point = mapToItem(area, mouse.x, mouse.y);
            return area.positionAt(point.x, Math.max(0, point.y)); // above the first line everything would be its beginning
        }

        parent: editor.box
        anchors.fill: parent
        z: -1
        preventStealing: true
        onPressed: mouse => {
            area.forceActiveFocus(Qt.MouseFocusReason);
            area.cursorPosition = place(mouse);
            start = Qt.point(mouse.x, mouse.y);
            selects = false;
            editor.aimed();
        }
        // As in the text itself, a click that slips a little selects nothing: the next key would replace it.
        onPositionChanged: mouse => {
            selects = selects || Math.hypot(mouse.x - start.x, mouse.y - start.y) >= drag.threshold;
            if (selects)
                area.moveCursorSelection(place(mouse));
        }
    }
    EditedText {
        id: content

        document: area.textDocument
        onTextChanged: editor.followMention()
    }
    Flickable {
        id: view

        anchors.fill: parent
        contentHeight: area.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height

        PlainTextArea {
            id: area

            view: view
            focus: true
            font.family: PeloraTheme.body.family
            font.pixelSize: editor.fontSize
            readOnly: !editor.editable
            Accessible.name: editor.spoken
            Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Escape && Boolean(editor.menu?.visible)
            Keys.onPressed: event => {
                const isReturn = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                event.accepted = Boolean(editor.menu?.press(event.key));
                if (event.accepted || !isReturn || preeditText || !editor.returnSubmits || event.modifiers & Qt.ShiftModifier)
                    return;
                event.accepted = true;
                if (event.modifiers & Qt.AltModifier)
                    content.replace(area.selectionStart, area.selectionEnd - area.selectionStart, "\n");
                else if (!event.isAutoRepeat)
                    editor.submitted();
            }
        }
    }
    // To make the menu takes a moment, which is over before somebody types the first "@".
    Timer {
        interval: 300
        running: area.activeFocus && editor.mentions !== null && !editor.menu
        onTriggered: editor.makeMenu()
    }
    Component {
        id: menuKind

        MentionMenu { mentions: editor.mentions }
    }
}
