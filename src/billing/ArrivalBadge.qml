import QtQuick
import Pelora.Ui
import Pelora.Billing

// Says how many credits have just arrived.
Rectangle {
    id: badge

    required property ArrivingCredits view

    implicitWidth: label.implicitWidth + 18
    implicitHeight: label.implicitHeight + 8
    radius: height / 2
    color: Qt.alpha(PeloraTheme.leafText, 0.14)
    visible: opacity > 0
    opacity: 0
    transformOrigin: Item.Left
    Accessible.role: Accessible.Notification
    Accessible.name: view.text

    AccentIconLabelStyle {
        id: label

        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 18)
        symbol: "checkmark.circle.fill"
        text: badge.view.text
        font.pixelSize: PeloraTheme.callout.pixelSize
        font.weight: Font.Medium
        color: PeloraTheme.leafText
        symbolColor: color
    }

    states: State {
        name: "revealed"
        when: badge.view.revealed
        PropertyChanges { badge.opacity: 1 }
    }
    transitions: [
        Transition {
            to: "revealed"
            NumberAnimation { target: badge; property: "opacity"; duration: 200 }
            NumberAnimation { target: badge; property: "scale"; from: 0.85; to: 1; duration: 500; easing.type: Easing.OutBack }
        },
        Transition {
            from: "revealed"
            NumberAnimation { target: badge; property: "opacity"; duration: 300; easing.type: Easing.OutQuad }
            NumberAnimation { target: badge; property: "scale"; to: 0.85; duration: 300; easing.type: Easing.OutQuad }
        }
    ]
}
