import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// Moves one end of the part of a clip to keep.
PeloraSlider {
    id: slider

    required property real time

    signal dragged(time: real)

    Layout.fillWidth: true
    stepSize: 0.1 // of the arrow keys
    onToChanged: value = time // which had no place while the length wasn't known
    onMoved: {
        dragged(value);
        value = time; // which may have stopped before the pointer
    }

    Binding {
        target: slider
        property: "value"
        value: slider.time
    }
}
