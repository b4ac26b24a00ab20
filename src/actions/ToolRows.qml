pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Actions

// The tools of a panel, of which one is chosen.
ColumnLayout {
    id: rows

    required property ToolPanel view

    spacing: 2

    Repeater {
        model: rows.view.tools

        OptionButton {
            id: row

            required property choice modelData
            required property int index

            Layout.fillWidth: true
            implicitHeight: implicitContentHeight + topPadding + bottomPadding
            horizontalPadding: 6
            verticalPadding: 4
            text: modelData.title
            checked: index === rows.view.chosen
            Accessible.description: modelData.detail
            onClicked: modelData.choose()

            contentItem: RowLayout {
                spacing: 8

                Symbol {
                    Layout.alignment: Qt.AlignTop
                    Layout.topMargin: 1
                    name: row.checked ? "largecircle.fill.circle" : "circle"
                    size: 13
                    color: row.checked ? PeloraTheme.rose : PeloraTheme.secondary
                }
                ColumnLayout {
                    spacing: 1

                    Text {
                        Layout.fillWidth: true
                        text: row.text
                        textFormat: Text.PlainText
                        elide: Text.ElideRight
                        font: PeloraTheme.callout
                        color: PeloraTheme.text
                    }
                    Text {
                        Layout.fillWidth: true
                        text: row.modelData.detail
                        textFormat: Text.PlainText
                        wrapMode: Text.Wrap
                        font: PeloraTheme.subheadline
                        color: PeloraTheme.secondary
                    }
                }
            }
            background: Rectangle {
                radius: 4
                color: PeloraTheme.selection
                opacity: row.checked ? 1 : hover.inside ? 0.5 : 0

                Behavior on opacity {
                    NumberAnimation { duration: 120; easing.type: Easing.OutQuad }
                }
            }

            FocusRing { visible: row.activeFocus }
            QuietHover { id: hover }
        }
    }
}
