pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Sequences

// One sound under the clips. It is dragged along the lane to where it shall begin.
FocusScope {
    id: sound

    required property SequenceSoundsViewModel view
    required property sequenceBedRow row

    implicitHeight: 34
    Accessible.role: Accessible.ListItem
    Accessible.name: row.name + ", starts at " + row.start
    Accessible.selected: row.selected
    Keys.onDeletePressed: event => {
        if (!event.isAutoRepeat)
            view.remove(row.id);
    }

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: sound.row.selected ? PeloraTheme.selection : PeloraTheme.elevated
    }
    MouseArea {
        anchors.fill: parent
        onClicked: sound.view.select(sound.row.id)
    }
    RowLayout {
        anchors.fill: parent
        anchors.margins: 6
        spacing: 10

        Item {
            Layout.preferredWidth: 16
            Layout.fillHeight: true

            Symbol {
                anchors.centerIn: parent
                name: sound.row.symbol
                color: PeloraTheme.rose
            }
        }
        PeloraText {
            Layout.fillWidth: true
            Layout.minimumWidth: 50
            Layout.preferredWidth: 170
            Layout.maximumWidth: 170
            text: sound.row.name.replace(/\s+/g, " ")
            elide: Text.ElideRight
            font.weight: Font.Medium
            Tip.text: sound.row.name
        }
        Rectangle {
            id: lane

            Layout.fillWidth: true
            Layout.minimumWidth: 90
            Layout.preferredHeight: 18
            radius: 3
            color: PeloraTheme.sidebar
            clip: true

            Repeater {
                model: sound.view.cuts

                Rectangle {
                    required property real modelData

                    x: lane.width * modelData
                    width: 1
                    height: lane.height
                    color: PeloraTheme.secondary
                    opacity: 0.35
                }
            }
            Rectangle {
                id: block

                function nudge(seconds) {
                    sound.view.nudge(sound.row.id, seconds);
                }

                x: Math.min(lane.width * sound.row.startShare, lane.width - 6)
                width: Math.max(Math.min(lane.width * sound.row.lengthShare, lane.width), 6)
                height: lane.height
                radius: 3
                color: Qt.alpha(PeloraTheme.rose, sound.row.selected ? 0.75 : 0.5)
                activeFocusOnTab: true
                Accessible.role: Accessible.Slider
                Accessible.name: "Start of " + sound.row.name
                Accessible.description: sound.row.start
                Accessible.onIncreaseAction: {
                    nudge(0.1);
                    sound.view.drop();
                }
                Accessible.onDecreaseAction: {
                    nudge(-0.1);
                    sound.view.drop();
                }
                Keys.onLeftPressed: nudge(-0.1)
                Keys.onRightPressed: nudge(0.1)
                Keys.onReleased: event => {
                    if (!event.isAutoRepeat)
                        sound.view.drop();
                }
                onActiveFocusChanged: sound.view.drop()

                MouseArea {
                    property real from
                    property bool dragging: false

                    anchors.fill: parent
                    preventStealing: true
                    cursorShape: Qt.SizeHorCursor
                    onPressed: mouse => {
                        from = mapToItem(lane, mouse.x, 0).x;
                        dragging = false;
                    }
                    onPositionChanged: mouse => {
                        const way = mapToItem(lane, mouse.x, 0).x - from;
                        dragging = dragging || Math.abs(way) >= 1;
                        if (dragging)
                            sound.view.drag(sound.row.id, way / lane.width);
                    }
                    onReleased: dragging ? sound.view.drop() : sound.view.select(sound.row.id)
                    onCanceled: sound.view.letGo()
                }
            }
            FocusRing {
                anchors.margins: 0
                visible: block.activeFocus && Keyboard.tabbed
            }
        }
        PeloraText {
            Layout.preferredWidth: 50
            text: sound.row.start
            horizontalAlignment: Text.AlignRight
            font: PeloraTheme.tabular(PeloraTheme.subheadline)
            color: PeloraTheme.secondary
            Tip.text: "When the sound starts in the sequence"
        }
        Symbol {
            name: "speaker.wave.2"
            color: PeloraTheme.secondary
        }
        PeloraSlider {
            id: volume

            Layout.preferredWidth: 90
            Accessible.name: "Volume of " + sound.row.name
            Tip.text: "How loud this sound plays"
            // A held key is one change.
            Keys.onReleased: event => event.accepted = event.isAutoRepeat
            onMoved: sound.view.setVolume(sound.row.id, value)
            onPressedChanged: {
                if (!pressed)
                    sound.view.drop();
            }

            Binding {
                target: volume
                property: "value"
                value: sound.row.volume
            }
        }
        SymbolButton {
            side: 22
            symbol: "xmark"
            tip: "Take this sound out of the sequence"
            onClicked: sound.view.remove(sound.row.id)
            onDoubleClicked: {} // by then another sound is in this place
        }
    }
}
