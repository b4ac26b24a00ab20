import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Audio

// One clip or sound of a join.
Rectangle {
    id: item

    required property JoinSheet view
    required property joinRow row
    property bool playable: false

    signal listened // or stopped

    radius: 4
    color: PeloraTheme.sidebar // the sheet itself is elevated
    Accessible.role: Accessible.ListItem
    Accessible.name: row.place + ". " + row.name

    component Arrange: SymbolButton {
        symbolColor: PeloraTheme.secondary
        onDoubleClicked: {} // by then another item is in this place
    }

    RowLayout {
        anchors.fill: parent
        anchors.margins: 8
        spacing: 10

        PeloraText {
            Layout.preferredWidth: 18
            text: item.row.place
            font.family: PeloraTheme.figures
            font.pixelSize: 12
            font.weight: Font.DemiBold
            color: PeloraTheme.secondary
        }
        SymbolButton {
            visible: item.playable
            side: 16
            symbol: item.row.playing ? "stop.fill" : "play.fill"
            tip: item.row.playing ? "Stop" : "Play"
            onClicked: item.listened()
        }
        AssetThumbnail {
            Layout.preferredWidth: 72
            Layout.preferredHeight: 44
            url: item.row.thumbnail
            type: item.row.mediaType
            topRadius: 4
            bottomRadius: 4
        }
        ColumnLayout {
            spacing: 2

            PeloraText {
                Layout.fillWidth: true
                text: item.row.name
                elide: item.row.mediaType === "video" ? Text.ElideMiddle : Text.ElideRight
                font.pixelSize: 12
                font.weight: Font.Medium
            }
            Row {
                visible: item.row.length || item.row.continues
                spacing: 6

                PeloraText {
                    visible: text
                    text: item.row.length
                    font: PeloraTheme.tabular(PeloraTheme.subheadline)
                    color: PeloraTheme.secondary
                }
                Symbol {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: item.row.continues
                    name: "arrow.right.to.line"
                    size: 11
                    color: PeloraTheme.secondary
                }
                PeloraText {
                    visible: text
                    text: item.row.continues
                    font: PeloraTheme.subheadline
                    color: PeloraTheme.secondary
                }
            }
        }
        Arrange {
            symbol: "chevron.up"
            tip: "Play earlier"
            enabled: item.row.place > 1
            onClicked: item.view.moveEarlier(item.row.id)
        }
        Arrange {
            symbol: "chevron.down"
            tip: "Play later"
            enabled: !item.row.last
            onClicked: item.view.moveLater(item.row.id)
        }
        Arrange {
            symbol: "xmark"
            tip: "Leave out of the join"
            enabled: item.view.count > item.view.fewest
            onClicked: item.view.leaveOut(item.row.id)
        }
    }
}
