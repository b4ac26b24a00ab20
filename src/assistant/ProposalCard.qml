import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// One way to mend a picture: what would be asked for, and the button that takes it over.
Rectangle {
    id: card

    required property string title
    required property string proposal
    required property string action

    signal chosen

    implicitHeight: column.implicitHeight + 18
    visible: proposal
    radius: 4
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    ColumnLayout {
        id: column

        anchors.fill: parent
        anchors.margins: 9
        spacing: 5

        PeloraText {
            text: card.title.toUpperCase()
            font.pixelSize: 10
            font.weight: Font.Medium
            font.letterSpacing: 1.2
            color: PeloraTheme.secondary
            Accessible.name: card.title
        }
        SelectableText {
            Layout.fillWidth: true
            text: card.proposal
            font: PeloraTheme.subheadline
        }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            text: card.action
            onClicked: card.chosen()
        }
    }
}
