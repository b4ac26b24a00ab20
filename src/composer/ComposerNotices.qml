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

        // It stays while its text changes: a layout whose rows are made anew again and again may still ask those before. The text has
        // its width at once, since a layout wraps it in the width of the text before, and may keep the height of that.
        Row {
            id: line

            required property int index
            readonly property composerNotice notice: column.notices[index] ?? column.gone
            // Never too narrow for a word, as the column may be before it is shown: a broken word changes how wide the text would be.
            readonly property real room: Math.max(100, column.width - (sign.visible ? sign.width + spacing : 0)
                - (repairs.count ? offers.width + spacing : 0))

            Layout.fillWidth: true
            spacing: 8

            Symbol {
                id: sign

                anchors.verticalCenter: parent.verticalCenter
                visible: line.notice.symbol
                name: line.notice.symbol
                color: line.notice.warning ? PeloraTheme.warning : PeloraTheme.rose
            }
            Sentence {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(Math.ceil(implicitWidth), line.room)
                visible: !line.notice.leads
                notice: line.notice
            }
            PlainButton {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(Math.ceil(implicitWidth), line.room)
                visible: line.notice.leads
                text: line.notice.text
                contentItem: Sentence {
                    notice: line.notice
                    font.underline: true
                }
                onClicked: line.notice.follow()
            }
            Row {
                id: offers

                anchors.verticalCenter: parent.verticalCenter
                spacing: 8

                Repeater {
                    id: repairs

                    model: line.notice.repairs.length

                    PlainButton {
                        required property int index

                        text: line.notice.repairs[index]?.title ?? ""
                        color: PeloraTheme.rose
                        onClicked: line.notice.repairs[index].choose()
                    }
                }
            }
        }
    }
}
