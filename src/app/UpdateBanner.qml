import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.App

// Stands above the library when there is a newer release.
Rectangle {
    id: banner

    required property UpdateNotice notice

    implicitHeight: row.implicitHeight + 14
    color: PeloraTheme.selection
    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

    RowLayout {
        id: row

        x: 16
        y: 7
        width: parent.width - 32
        spacing: 10

        Symbol {
            name: "arrow.down.circle.fill"
            color: PeloraTheme.rose
        }
        ColumnLayout {
            spacing: 1

            PeloraText {
                Layout.fillWidth: true
                text: banner.notice.title
                elide: Text.ElideRight
                font.weight: Font.DemiBold
            }
            PeloraText {
                Layout.fillWidth: true
                visible: text
                text: banner.notice.notes
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
                font: PeloraTheme.callout
                color: PeloraTheme.secondary
            }
        }
        PeloraButton {
            text: "Later"
            onClicked: banner.notice.later()
        }
        PeloraButton {
            text: "Download"
            prominent: true
            onClicked: Qt.openUrlExternally(banner.notice.download)
        }
    }
}
