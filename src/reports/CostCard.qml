import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A titled part of the cost report.
Rectangle {
    id: card

    required property string title
    property string detail
    default property alias content: inner.data
    readonly property real contentTop: column.y + inner.y

    implicitHeight: column.implicitHeight + 32
    radius: 6
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    ColumnLayout {
        id: column

        x: 16
        y: 16
        width: parent.width - 32
        spacing: 12

        RowLayout {
            spacing: 8

            PeloraText {
                text: card.title
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: card.detail
                elide: Text.ElideRight
                font: PeloraTheme.callout
                color: PeloraTheme.secondary
            }
        }
        ColumnLayout {
            id: inner

            spacing: 10
        }
    }
}
