import QtQuick
import Pelora.Ui
import Pelora.Jobs

// Stands where an output of a job will appear, or would have.
FocusScope {
    id: placeholder

    required property Jobs jobs
    required property var jobID
    required property int outputIndex
    property bool focused: false
    property bool dismissable: true
    property bool tabbable: true // whether the Tab key reaches its buttons
    property bool inSight: true // else nothing in it moves

    signal pressed() // beside its buttons
    signal opened() // to be seen at full size

    // A button that is hidden, or has come to stand for another job, must not keep the keyboard.
    function leaveButtons() {
        rest.focus = true;
    }

    onJobIDChanged: {
        rest.begun = false;
        leaveButtons();
    }
    onFocusedChanged: leaveButtons()
    onVisibleChanged: leaveButtons()
    Accessible.role: Accessible.ListItem
    Accessible.name: card.label
    Accessible.selected: focused
    Accessible.description: "Open Full View" // is what pressing it does
    Accessible.onPressAction: opened()

    JobCardViewModel {
        id: card

        jobs: placeholder.jobs
        jobID: placeholder.jobID
        outputIndex: placeholder.outputIndex
    }
    MouseArea {
        id: rest

        // Whether a double click has begun here: its first click may have taken away the card that stood in this place.
        property bool begun: false

        anchors.fill: parent
        focus: true
        onPressed: {
            forceActiveFocus(Qt.MouseFocusReason);
            placeholder.pressed();
        }
        onClicked: begun = true
        onDoubleClicked: {
            if (begun)
                placeholder.opened();
        }
    }
    Rectangle {
        readonly property bool active: card.active

        anchors.fill: parent
        visible: placeholder.inSight
        radius: 8
        color: PeloraTheme.elevated
        onActiveChanged: placeholder.leaveButtons()

        GeneratingFace {
            anchors.fill: parent
            visible: card.active
            view: card
            tabbable: placeholder.tabbable
        }
        FinishedFace {
            anchors.fill: parent
            visible: !card.active
            view: card
            tabbable: placeholder.tabbable
            dismissable: placeholder.dismissable
        }
        Rectangle {
            anchors.fill: parent
            radius: 8
            color: "transparent"
            border.width: placeholder.focused ? 2 : 1
            border.color: placeholder.focused ? PeloraTheme.rose : card.active ? Qt.alpha(PeloraTheme.rose, 0.5) : PeloraTheme.border
        }
    }
}
