import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// A fact: its label, and a value that can be selected.
RowLayout {
    id: line

    required property detailLine row

    Layout.fillWidth: true
    spacing: 7
    Tip.text: row.tip

    PeloraText {
        Layout.preferredWidth: 66
        Layout.alignment: Qt.AlignTop
        text: line.row.label
        wrapMode: Text.Wrap
        font: PeloraTheme.subheadline
        color: PeloraTheme.secondary
    }
    SelectableText {
        Layout.fillWidth: true
        Layout.alignment: Qt.AlignTop
        text: line.row.shown()
        horizontalAlignment: TextEdit.AlignLeft
        font: PeloraTheme.subheadline
        wrapMode: TextEdit.WrapAtWordBoundaryOrAnywhere
    }
}
