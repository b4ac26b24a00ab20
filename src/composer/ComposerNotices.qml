pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// What won't work as the user expects, each line with what would mend it.
ColumnLayout {
    id: column

    required property var notices // ComposerNotice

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
        model: column.notices

        RowLayout {
            id: line

            required property composerNotice modelData

            spacing: 8

            Symbol {
                visible: line.modelData.symbol
                name: line.modelData.symbol
                color: line.modelData.warning ? PeloraTheme.warning : PeloraTheme.rose
            }
            Sentence {
                visible: !line.modelData.leads
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                notice: line.modelData
            }
            PlainButton {
                visible: line.modelData.leads
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                text: line.modelData.text
                contentItem: Sentence {
                    notice: line.modelData
                    font.underline: true
                }
                onClicked: line.modelData.follow()
            }
            Repeater {
                model: line.modelData.repairs

                PlainButton {
                    required property choice modelData

                    text: modelData.title
                    color: PeloraTheme.rose
                    onClicked: modelData.choose()
                }
            }
            Item { Layout.fillWidth: true }
        }
    }
}
