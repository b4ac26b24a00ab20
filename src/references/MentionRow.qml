import QtQuick
import Pelora.Ui
import Pelora.Preview
import Pelora.References

// A reference that can be mentioned. Dozens come into sight at once, so this is made of as little as possible: the menu lights
// the row that is chosen, and hears the pointer.
Text {
    id: row

    required property mention entry

    height: 28
    topPadding: 1
    leftPadding: entry.saved ? 38 : 8
    rightPadding: 16
    text: entry.title
    textFormat: Text.PlainText
    elide: Text.ElideRight
    horizontalAlignment: Text.AlignLeft
    verticalAlignment: Text.AlignVCenter
    font: PeloraTheme.callout
    color: PeloraTheme.text
    enabled: entry.enabled
    opacity: enabled ? 1 : 0.45
    Accessible.role: Accessible.Button
    Accessible.name: text

    AssetThumbnail {
        x: 8
        y: 3
        width: 22
        height: 22
        visible: url != ""
        type: "image"
        url: row.entry.picture
    }
}
