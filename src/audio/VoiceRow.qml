import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker
import Pelora.Audio

// A voice to choose.
PickerRow {
    id: entry

    required property voiceChoice row

    marked: row.marked
    implicitHeight: content.implicitHeight + 12
    Accessible.name: row.about ? row.name + ", " + row.about : row.name
    Tip.text: row.about

    RowLayout {
        id: content

        x: 6
        y: 6
        width: parent.width - 12
        spacing: 8

        Symbol {
            Layout.preferredWidth: 16
            name: entry.marked ? "largecircle.fill.circle" : "circle"
            color: entry.marked ? PeloraTheme.rose : PeloraTheme.secondary
        }
        PeloraText {
            Layout.preferredWidth: 116
            text: entry.row.name
            elide: Text.ElideRight
        }
        PeloraText {
            Layout.fillWidth: true
            text: entry.row.about
            elide: Text.ElideRight
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
    }
}
