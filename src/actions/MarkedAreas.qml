import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Markup
import Pelora.Actions

// Which parts of the image an edit may change, and the way to mark them.
Rectangle {
    id: box

    required property GenerateActionViewModel view
    readonly property bool marked: view.areas.length > 0

    implicitHeight: column.implicitHeight + 20
    radius: 6
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    ColumnLayout {
        id: column

        anchors.left: parent.left
        anchors.right: parent.right
        anchors.top: parent.top
        anchors.margins: 10
        spacing: 8

        RowLayout {
            spacing: 6

            Symbol {
                name: "rectangle.dashed"
                size: 14
                color: box.marked ? PeloraTheme.rose : PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                text: box.view.marked
            }
            PeloraButton {
                text: box.marked ? "Edit Marks…" : "Mark Areas…"
                onClicked: box.view.markAreas()
            }
        }
        Item {
            Layout.fillWidth: true
            implicitHeight: 130
            visible: box.marked

            AssetThumbnail {
                anchors.fill: parent
                url: box.view.picture
                type: "image"
                fit: true
                clear: true
            }
            MarkupOverlay {
                boxes: box.view.areas
                aspect: box.view.aspect
                lineWidth: 1.5
            }
        }
        PeloraCheckbox {
            Layout.fillWidth: true
            visible: box.marked
            text: "Change only the marked areas"
            checked: box.view.confined
            onToggled: box.view.confined = checked
        }
        PeloraText {
            Layout.fillWidth: true
            visible: box.marked
            text: box.view.confined ? "Everything outside the boxes is copied from your original, pixel for pixel." : "The model is asked to stay inside the boxes, but may alter other parts."
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
    }
}
