import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A line of a section, with what is wrong there and the button that helps.
ColumnLayout {
    id: view

    property var row: ({}) // HealthRow

    spacing: 5

    RowLayout {
        spacing: 12
        Tip.text: view.row.tip ?? ""

        PeloraText {
            Layout.fillWidth: true
            text: view.row.title ?? ""
            elide: Text.ElideMiddle
            font: PeloraTheme.callout
        }
        PeloraText {
            visible: text
            text: view.row.status ?? ""
            font: view.row.figure ? PeloraTheme.tabular(PeloraTheme.callout) : PeloraTheme.callout
            color: view.row.attention ? PeloraTheme.warning : view.row.figure ? PeloraTheme.text : PeloraTheme.secondary
        }
    }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: view.row.issue ?? ""
        wrapMode: Text.Wrap
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
    RepairButton { repair: view.row.repair }
}
