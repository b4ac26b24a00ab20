import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.References
import Pelora.Storyboards

// One shot of a film: its still and its clip side by side, and the texts from which they are made.
FocusScope {
    id: shot

    required property ShotRowsViewModel view
    required property Mentions mentions
    required property ChoiceMenu menu
    required property shotRow row

    signal textLeft

    function takeKeyboard() {
        picture.takeKeyboard();
    }

    implicitHeight: column.height + 16
    Accessible.role: Accessible.Grouping
    Accessible.name: "Shot " + row.position

    MenuKeys {
        target: more
        onActivated: shot.menu.openUnder(more, shot.view.menu(shot.row.id))
    }
    TapHandler {
        acceptedButtons: Qt.RightButton
        enabled: !overTexts.hovered // which have a menu of their own
        onTapped: shot.menu.openAtPointer(shot.view.menu(shot.row.id))
    }
    Rectangle {
        anchors.fill: parent
        radius: 4
        color: PeloraTheme.elevated
    }
    Column {
        id: column

        x: 8
        y: 8
        width: parent.width - 16
        spacing: 8
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        RowLayout {
            width: parent.width

            PeloraText {
                Layout.fillWidth: true
                text: shot.row.position
                font.weight: Font.DemiBold
            }
            SymbolButton {
                id: more

                side: 20
                symbol: "ellipsis"
                tip: "More for this shot"
                onClicked: shot.menu.openUnder(more, shot.view.menu(shot.row.id))
            }
        }
        Row {
            width: parent.width
            spacing: 8

            ShotFrameView {
                width: (parent.width - parent.spacing) / 2
                view: shot.view
                part: shot.row.still
                position: shot.row.position
                name: "Still of shot " + position
            }
            ShotFrameView {
                width: (parent.width - parent.spacing) / 2
                view: shot.view
                part: shot.row.clip
                position: shot.row.position
                name: "Clip of shot " + position
            }
        }
        Column {
            width: parent.width
            spacing: 8

            HoverHandler { id: overTexts }
            StoryField {
                id: picture

                width: parent.width
                maxHeight: 85
                fontSize: 12
                text: shot.row.picture
                placeholderText: "What the still shows"
                mentions: shot.mentions
                onTextChanged: shot.view.setPicture(shot.row.id, text)
                onKeyboardLeft: shot.textLeft()
            }
            StoryField {
                width: parent.width
                maxHeight: 85
                fontSize: 12
                text: shot.row.motion
                placeholderText: "What moves, and what the camera does"
                mentions: shot.mentions
                onTextChanged: shot.view.setMotion(shot.row.id, text)
                onKeyboardLeft: shot.textLeft()
            }
        }
    }
}
