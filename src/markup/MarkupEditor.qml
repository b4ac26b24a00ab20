pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Markup

// The sheet in which the user marks areas of a picture. Nobody hears of them before they are applied.
Sheet {
    id: sheet

    required property MarkupEditorViewModel view
    readonly property MarkedBoxes areas: view.areas
    readonly property bool readable: !picture.missing && view.aspect > 0

    implicitWidth: 680
    // The picture stays where it is while the marks below it get more: they have the room that is left there.
    y: Math.max(24, Math.round((parent.height - frame.implicitHeight) / 2) - 200)
    height: Math.min(implicitHeight, parent.height - 24 - y)
    padding: 18
    spacing: 12
    title: readable ? "Mark Areas to Change" : ""
    message: readable ? "Drag a box around each thing to change, then say what should happen there." : ""
    visible: view.open
    onClosed: {
        if (view.open)
            view.cancel();
    }

    leadingButtons: PeloraButton {
        text: "Clear"
        visible: sheet.readable
        enabled: sheet.areas.boxes.length
        onClicked: sheet.areas.clear()
    }
    buttons: [
        PeloraButton {
            text: "Cancel"
            shortcut: "Escape"
            onClicked: sheet.view.cancel()
        },
        PeloraButton {
            text: "Apply Marks"
            visible: sheet.readable
            prominent: true
            shortcut: "Return"
            onClicked: sheet.view.apply()
        }
    ]

    ColumnLayout {
        spacing: 12

        Item {
            id: frame

            Layout.fillWidth: true
            implicitHeight: sheet.readable ? Math.min(400, Math.min(640, width) / sheet.view.aspect) : 40

            PeloraText {
                x: 12
                anchors.verticalCenter: parent.verticalCenter
                visible: !sheet.readable
                text: "This image could not be opened."
            }
            // It stays visible, since a picture that comes into sight is tried again.
            FittedFrame {
                aspect: sheet.view.aspect

                CachedPicture {
                    id: picture

                    anchors.fill: parent
                    url: sheet.view.url
                    fill: CachedPicture.Fitted
                    topRadius: 4
                    bottomRadius: 4
                }
                MarkupOverlay {
                    visible: sheet.readable
                    aspect: sheet.view.aspect
                    boxes: sheet.areas.boxes
                }
                MarkingCanvas {
                    visible: sheet.readable
                    anchors.fill: parent
                    areas: sheet.areas
                }
            }
        }
        Repeater {
            model: sheet.areas.rows

            RowLayout {
                id: line

                required property markedBox row

                visible: sheet.readable
                spacing: 8

                MarkNumber { number: line.row.number }
                PeloraField {
                    id: note

                    Layout.fillWidth: true
                    text: line.row.note
                    placeholderText: "What should change here?"
                    onTextEdited: sheet.areas.setNote(line.row.number, text)
                }
                SymbolButton {
                    side: 24
                    size: 11
                    symbol: "xmark"
                    tip: "Remove this box"
                    onClicked: sheet.areas.remove(line.row.number)
                }
                Connections {
                    target: sheet.areas
                    function onAdded(number) {
                        if (number === line.row.number)
                            note.forceActiveFocus();
                    }
                }
            }
        }
        PeloraText {
            visible: !sheet.areas.boxes.length && sheet.readable
            text: "No boxes yet."
            color: PeloraTheme.secondary
        }
        PeloraText {
            Layout.fillWidth: true
            visible: sheet.readable
            text: "The model receives a copy with these boxes drawn on it. By default its result is then laid over your original inside "
                + "the boxes only, so everything outside them stays exactly as it was."
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
    }
}
