pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.References

// The images of the reference that is being edited, in the order in which models get them.
SidewaysFlickable {
    id: strip

    required property SavedReferenceEditorViewModel view

    implicitHeight: contentWidth > width ? 94 : 86 // the scroll bar covers no button
    contentWidth: row.width
    T.ScrollBar.horizontal: PeloraScrollBar { }

    Row {
        id: row

        spacing: 8

        Repeater {
            model: strip.view.images

            Column {
                id: image

                required property referenceImage row

                spacing: 6

                AssetThumbnail {
                    width: 66
                    height: 58
                    visible: !image.row.missing
                    url: image.row.thumbnail
                    type: "image"
                    fit: true
                }
                Item {
                    width: 66
                    height: 58
                    visible: image.row.missing

                    Symbol {
                        anchors.centerIn: parent
                        name: "photo.badge.exclamationmark"
                        size: 26
                        color: PeloraTheme.warning
                    }
                }
                PlainButton {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: image.row.removal
                    font: PeloraTheme.subheadline
                    onClicked: strip.view.removeImage(image.row.id)
                }
            }
        }
    }
}
