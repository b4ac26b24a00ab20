pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Upkeep

// One area of the workspace: what it is like, and the button that mends it.
Rectangle {
    id: view

    property var section: ({}) // HealthSection

    implicitHeight: column.implicitHeight + 28
    radius: 8
    color: PeloraTheme.elevated
    border.color: PeloraTheme.border

    component Note: PeloraText {
        Layout.fillWidth: true
        visible: text
        wrapMode: Text.Wrap
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }

    ColumnLayout {
        id: column

        anchors.fill: parent
        anchors.margins: 14
        spacing: 10

        RowLayout {
            spacing: 8

            Symbol {
                Layout.preferredWidth: 18
                name: view.section.symbol ?? ""
                size: 14
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                text: view.section.title ?? ""
                elide: Text.ElideRight
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: view.section.status ?? ""
                font: PeloraTheme.caption
                color: view.section.attention ? PeloraTheme.warning : PeloraTheme.secondary
            }
        }
        Repeater {
            model: view.section.rows?.length ?? 0 // a row stays, with the keyboard on its button, when what it says changes

            HealthRowView {
                required property int index

                row: view.section.rows[index] ?? {}
            }
        }
        Note { text: view.section.text ?? "" }
        Fold {
            visible: view.section.list?.length ?? 0
            title: view.section.listTitle ?? ""

            ColumnLayout {
                Layout.leftMargin: 15 // below the title of the list
                spacing: view.section.listSpacing ?? 0

                Repeater {
                    model: view.section.list?.length ?? 0

                    HealthRowView {
                        required property int index

                        row: view.section.list[index] ?? {}
                    }
                }
                Note { text: view.section.more ?? "" }
            }
        }
        Note { text: view.section.note ?? "" }
        Rectangle {
            Layout.fillWidth: true
            visible: view.section.offer ?? false
            implicitHeight: 1
            color: PeloraTheme.border
        }
        Note {
            text: view.section.offer ?? ""
            color: PeloraTheme.text
        }
        RepairButton { repair: view.section.repair }
    }
}
