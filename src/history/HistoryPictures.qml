pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.History

// The outputs of a generation, or a sign in their place.
Item {
    id: pictures

    required property HistoryViewModel view
    required property historyEntry entry
    required property color tint

    width: 132
    height: entry.outputs.length > 1 ? 145 : 99

    // The first is large, the others stand in a line below it.
    Repeater {
        model: pictures.entry.outputs

        T.AbstractButton {
            id: picture

            required property historyOutput modelData
            required property int index

            x: index ? 46 * (index - 1) : 0
            y: index ? 105 : 0
            width: index ? 40 : 132
            height: index ? 40 : 99
            focusPolicy: Qt.TabFocus
            Accessible.name: modelData.tip
            Tip.text: modelData.tip
            Keys.onReturnPressed: clicked()
            Keys.onEnterPressed: clicked()
            onClicked: pictures.view.openOutput(modelData.id)

            contentItem: AssetThumbnail {
                url: picture.modelData.thumbnail
                type: picture.modelData.type
                topRadius: 6
                bottomRadius: 6
            }

            Rectangle {
                anchors.fill: parent
                radius: 6
                color: "transparent"
                border.color: PeloraTheme.border
            }
            FocusRing {
                anchors.margins: -2
                visible: picture.activeFocus
            }
        }
    }
    PeloraText {
        x: 138
        y: 105
        height: 40
        verticalAlignment: Text.AlignVCenter
        visible: text
        text: pictures.entry.moreOutputs
        font.pixelSize: 11
        color: PeloraTheme.secondary
    }
    Rectangle {
        visible: pictures.entry.outputs.length === 0
        width: 132
        height: 99
        radius: 6
        color: PeloraTheme.elevated
        border.color: PeloraTheme.border
        Accessible.role: Accessible.Graphic
        Accessible.name: pictures.entry.active ? "In progress" : "No output"

        Symbol {
            anchors.centerIn: parent
            name: pictures.entry.active ? "hourglass" : pictures.entry.failed ? "exclamationmark.triangle" : "photo"
            size: 17
            color: pictures.tint
        }
    }
}
