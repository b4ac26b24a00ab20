import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Composer

// What the prompt bar and the sound composer look like: how the last request went, what won't work, and a box for the text and
// its controls.
Rectangle {
    id: frame

    required property ComposerBarViewModel status
    required property var notices // ComposerNotice
    property bool answered: false // one of them already says what the status line would
    property bool lit: false      // the text has the keyboard
    readonly property alias textBox: top // the part of the box that belongs to the text
    default property alias content: rows.data // the text's row comes first

    implicitHeight: column.implicitHeight + 20
    color: PeloraTheme.window

    ColumnLayout {
        id: column

        anchors.fill: parent
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        anchors.topMargin: 10
        anchors.bottomMargin: 10
        spacing: 8

        StatusLine {
            Layout.fillWidth: true
            Layout.leftMargin: 3
            Layout.rightMargin: 3
            visible: frame.status.hasMessage && !frame.answered
            view: frame.status
        }
        ComposerNotices {
            Layout.fillWidth: true
            Layout.leftMargin: 3
            Layout.rightMargin: 3
            notices: frame.notices
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: rows.implicitHeight + 20
            radius: 6
            color: frame.lit ? PeloraTheme.elevated : PeloraTheme.inspector
            border.width: frame.lit ? 2 : 1.5
            border.color: frame.lit ? PeloraTheme.rose : Qt.alpha(PeloraTheme.rose, 0.8)

            Item {
                id: top

                width: parent.width
                height: rows.y + (rows.children[0]?.height ?? 0) + rows.spacing
            }
            ColumnLayout {
                id: rows

                anchors.fill: parent
                anchors.margins: 10
                spacing: 8
            }
        }
    }
}
