import QtQuick
import Pelora.Ui
import Pelora.Viewer

// Lies for a moment over a picture that has come from a job.
Item {
    id: group

    required property AssetViewModel view

    function greet() {
        if (visible)
            flourish.play();
    }

    visible: view.arrived
    opacity: view.arrival.leaving ? 0 : 1
    onVisibleChanged: greet()
    Component.onCompleted: greet()

    Behavior on opacity {
        enabled: group.view.arrival.leaving && !PeloraTheme.reduceMotion

        NumberAnimation {
            duration: 600
            easing.type: Easing.OutQuad
        }
    }
    ArrivalFlourish {
        id: flourish

        anchors.fill: parent
    }
    ArrivalNote {
        anchors.centerIn: parent
        visible: group.view.arrived && group.view.arrival.figure
        caption: group.view.arrival.caption
        figure: group.view.arrival.figure
        detail: group.view.arrival.detail
    }
}
