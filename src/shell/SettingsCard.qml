import QtQuick
import Pelora.Ui

// A group of settings under its title.
Rectangle {
    id: card

    property string title
    default property alias content: column.data

    implicitHeight: column.implicitHeight + 28
    radius: 8
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    Column {
        id: column

        x: 14
        y: 14
        width: parent.width - 28
        spacing: 10

        PeloraText {
            visible: text
            text: card.title.toUpperCase()
            font.pixelSize: 11
            font.weight: Font.DemiBold
            font.letterSpacing: 0.8
            color: PeloraTheme.secondary
            Accessible.role: Accessible.Heading
            Accessible.name: card.title
        }
    }
}
