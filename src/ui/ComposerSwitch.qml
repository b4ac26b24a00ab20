import QtQuick
import Pelora.Ui

// Leads from the prompt bar to the sound composer, and back.
QuietSegments {
    property bool audio: false // where it stands

    signal choose

    title: "What to make"
    compact: true
    selection: audio ? "audio" : "pictures"
    choices: [{
            value: "pictures",
            label: "Images and video",
            symbol: "photo.on.rectangle",
            tip: "Images and video · Generate or edit pictures and clips (Ctrl+L)"
        }, {
            value: "audio",
            label: "Audio",
            symbol: "waveform",
            tip: "Audio · Make a voice, music or a sound effect (Ctrl+Shift+A)"
        }]
    onChosen: value => {
        if (value !== selection)
            choose();
    }
}
