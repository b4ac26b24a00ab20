import QtQuick
import Pelora.Ui

// What should happen in a marked area. The field is as high as its lines, up to five. Return is for whoever shows it; with Shift
// or Alt it begins a new line.
PeloraFieldStyle {
    id: field

    property alias text: area.text

    signal edited
    signal submitted

    function takeKeyboard() {
        area.forceActiveFocus();
    }

    implicitHeight: Math.ceil(area.contentHeight / area.lineCount * Math.min(area.lineCount, 5)) + area.topPadding + area.bottomPadding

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
            leftPadding: 7
            rightPadding: 7
            topPadding: 4
            bottomPadding: 4
            font: PeloraTheme.body
            placeholderText: "What should change here?"
            Accessible.name: placeholderText
            Keys.onPressed: event => {
                const isReturn = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                if (!isReturn || preeditText)
                    return;
                // The text itself would take a plain Return, and nothing with Alt.
                event.accepted = true;
                if (event.modifiers & (Qt.ShiftModifier | Qt.AltModifier))
                    insert(cursorPosition, "\n");
                else if (!event.isAutoRepeat)
                    field.submitted();
            }
            onTextChanged: field.edited()
        }
    }
}
