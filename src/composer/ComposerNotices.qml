pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// What won't work as the user expects, each line with what would mend it.
ColumnLayout {
    id: column

    required property var notices // ComposerNotice
    property composerNotice gone

    visible: notices.length
    spacing: 5

    component Sentence: PeloraText {
        required property composerNotice notice

        text: notice.text
        wrapMode: Text.Wrap
        maximumLineCount: notice.lines
        elide: Text.ElideRight
        color: notice.warning ? PeloraTheme.warning : PeloraTheme.secondary
    }

    Repeater {
        model: column.notices.length

        // It stays while its text changes: a layout whose rows are made anew again and again may still ask those before.
        RowLayout {
            id: line

            required property int index
            readonly property composerNotice notice: column.notices[index] ?? column.gone

            spacing: 8

            Symbol {
                visible: line.notice.symbol
                name: line.notice.symbol
                color: line.notice.warning ? PeloraTheme.warning : PeloraTheme.rose
            }
            Sentence {
                visible: !line.notice.leads
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                notice: line.notice
            }
            PlainButton {
                visible: line.notice.leads
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                text: line.notice.text
                contentItem: Sentence {
                    notice: line.notice
                    font.underline: true
                }
                onClicked: line.notice.follow()
            }
            Repeater {
                model: line.notice.repairs.length

                PlainButton {
                    required property int index

                    text: line.notice.repairs[index]?.title ?? ""
                    color: PeloraTheme.rose
                    onClicked: line.notice.repairs[index].choose()
                }
            }
            Item { Layout.fillWidth: true }
        }
    }
}
