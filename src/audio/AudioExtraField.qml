import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.References
import Pelora.Audio

// A further text that the model of a sound reads.
RowLayout {
    id: row

    required property AudioExtraViewModel view

    function forgetSteps() {
        editor.forgetSteps();
    }

    spacing: 10

    PeloraText {
        Layout.alignment: Qt.AlignTop
        Layout.topMargin: 7
        Layout.preferredWidth: 64
        horizontalAlignment: Text.AlignRight
        text: row.view.label
        font.pixelSize: 11
        font.weight: Font.DemiBold
        color: PeloraTheme.secondary
        wrapMode: Text.Wrap
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: row.view.lyrics ? 96 : editor.implicitHeight + 12
        radius: 4
        color: Qt.alpha(PeloraTheme.window, 0.5)
        border.color: row.view.missing ? Qt.alpha(PeloraTheme.rose, 0.7) : PeloraTheme.border

        ComposerTextEditor {
            id: editor

            anchors.fill: parent
            anchors.margins: 6
            spoken: row.view.label
            text: row.view.text
            placeholderText: row.view.placeholder
            fontSize: 13
            maxHeight: 48
            onTextChanged: row.view.text = text
        }
        Rectangle {
            anchors.right: parent.right
            anchors.bottom: parent.bottom
            anchors.margins: 6
            visible: note.text
            width: note.implicitWidth + 16
            height: note.implicitHeight + 6
            radius: height / 2
            color: Qt.alpha(PeloraTheme.window, 0.92)

            PeloraText {
                id: note

                anchors.centerIn: parent
                text: row.view.note
                font.pixelSize: 11
                color: PeloraTheme.warning
            }
        }
    }
}
