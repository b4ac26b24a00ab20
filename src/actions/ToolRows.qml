pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Actions

// The tools of a panel, of which one is chosen.
ColumnLayout {
    id: rows

    required property ToolPanel view

    spacing: 2

    Repeater {
        model: rows.view.tools

        T.AbstractButton {
            id: row

            required property choice modelData
            required property int index

            Layout.fillWidth: true
            implicitHeight: implicitContentHeight + topPadding + bottomPadding
            horizontalPadding: 6
            verticalPadding: 4
            text: modelData.title
            checked: index === rows.view.chosen
            focusPolicy: Qt.TabFocus
            Accessible.role: Accessible.RadioButton
            Accessible.name: text
            Accessible.description: modelData.detail
            Accessible.checked: checked
            Keys.onShortcutOverride: event => event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter
            Keys.onReturnPressed: clicked()
            Keys.onEnterPressed: clicked()
            Keys.onDownPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
            Keys.onUpPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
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

            FocusRing { visible: row.visualFocus }
            QuietHover { id: hover }
        }
    }
}
