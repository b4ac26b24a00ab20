pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Markup

// Lists the boxes that are being marked on the picture below it. It rests in the lower right corner, and can be moved out of the
// way, but not out of its parent.
PeloraPresented {
    id: bar

    required property MarkedBoxes areas
    readonly property int edge: 10
    property point moved // out of the corner, to the left and up
    property point moving
    readonly property point offset: Qt.point(kept(moved.x + moving.x, parent.width - width), kept(moved.y + moving.y, parent.height - height))

    signal done

    function kept(way, room) {
        return Math.min(0, Math.max(way, -Math.max(0, room - 2 * edge)));
    }

    x: Math.round(parent.width - width - edge + offset.x)
    y: Math.round(parent.height - height - edge + offset.y)
    width: Math.min(320, parent.width - 2 * edge)
    height: Math.min(content.implicitHeight + 20, Math.round(0.6 * parent.height)) // or else it hides a picture in a small window
    radius: 6
    border.color: PeloraTheme.controlBorder
    Accessible.role: Accessible.Pane
    Accessible.name: "Mark Areas"
    onVisibleChanged: moved = Qt.point(0, 0)

    // Nothing below the list is meant.
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.AllButtons
        hoverEnabled: true
        cursorShape: Qt.ArrowCursor
        onWheel: {}
    }
    ColumnLayout {
        id: content

        anchors.fill: parent
        anchors.margins: 10
        spacing: 8

        RowLayout {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            spacing: 8
            Tip.text: "Drag to move this list out of the way"

            DragHandler {
                target: null
                dragThreshold: 10
                onActiveTranslationChanged: {
                    if (active)
                        bar.moving = Qt.point(activeTranslation.x, activeTranslation.y);
                }
                onActiveChanged: {
                    if (active)
                        return;
                    bar.moved = bar.offset;
                    bar.moving = Qt.point(0, 0);
                }
            }
            Symbol {
                name: "rectangle.dashed"
                size: 13
                color: PeloraTheme.rose
            }
            PeloraText {
                Layout.fillWidth: true
                text: "Mark Areas"
                font.weight: Font.DemiBold
                Accessible.role: Accessible.Heading
            }
            PeloraButton {
                text: "Clear"
                enabled: bar.areas.boxes.length
                onClicked: bar.areas.clear()
            }
            PeloraButton {
                text: "Done"
                tip: "Finish marking and go back to the edit · Return or Escape"
                prominent: true
                onClicked: bar.done()
            }
        }
        PeloraText {
            Layout.fillWidth: true
            text: bar.areas.boxes.length ? "Say what should happen in each box, or drag another."
                : "Drag a box on the image around each thing to change."
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
        FittedFlickable {
            id: list

            function showLast() {
                contentY = Math.max(0, contentHeight - height);
            }

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.rightMargin: -gutter
            gutter: 10
            visible: bar.areas.boxes.length

            Column {
                spacing: 8

                Repeater {
                    model: bar.areas.rows

                    RowLayout {
                        id: line

                        required property markedBox row

                        width: parent.width
                        spacing: 6

                        MarkNumber {
                            Layout.alignment: Qt.AlignTop
                            Layout.topMargin: 2
                            number: line.row.number
                        }
                        NoteField {
                            id: note

                            Layout.fillWidth: true
                            text: line.row.note
                            onEdited: bar.areas.setNote(line.row.number, text)
                            onSubmitted: bar.done()
                        }
                        SymbolButton {
                            Layout.alignment: Qt.AlignTop
                            side: 24
                            size: 11
                            symbol: "xmark"
                            tip: "Remove this box"
                            onClicked: bar.areas.remove(line.row.number)
                        }
                        Connections {
                            target: bar.areas
                            function onAdded(number) {
                                if (number !== line.row.number)
                                    return;
                                note.takeKeyboard();
                                Qt.callLater(list.showLast); // qmllint disable
                            }
                        }
                    }
                }
            }
        }
    }
}
