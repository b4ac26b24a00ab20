import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Reports

// What work has cost: whose and when, and then as totals or as a list.
FocusScope {
    id: report

    required property CostReportViewModel view

    activeFocusOnTab: true
    Accessible.role: Accessible.Pane
    Accessible.name: "Cost Report"
    Keys.onPressed: event => event.accepted = scroller.press(event.key)
    Keys.onUpPressed: scroller.show(page.contentY - 60, 0)
    Keys.onDownPressed: scroller.show(page.contentY, page.contentY + height + 60)

    MouseArea {
        anchors.fill: parent
        onPressed: report.forceActiveFocus(Qt.MouseFocusReason)
    }
    UprightFlickable {
        id: page

        anchors.fill: parent
        contentHeight: column.height + 48
        pixelAligned: true

        ColumnLayout {
            id: column

            x: (page.width - width) / 2
            y: 24
            width: Math.min(page.width, 1000) - 48
            spacing: 18

            GridLayout {
                id: head

                readonly property bool wide: column.width >= controls.whole + 260

                columns: wide ? 2 : 1
                columnSpacing: 20
                rowSpacing: 12

                ColumnLayout {
                    spacing: 3

                    PeloraText {
                        text: "Cost Report"
                        font.pixelSize: 22
                        font.weight: Font.DemiBold
                        Accessible.role: Accessible.Heading
                    }
                    PeloraText {
                        Layout.fillWidth: true
                        text: report.view.subtitle
                        wrapMode: Text.Wrap
                        font: PeloraTheme.callout
                        color: PeloraTheme.secondary
                    }
                }
                Flow {
                    id: controls

                    readonly property real whole: scope.width + periods.width + saving.width + 2 * spacing

                    Layout.fillWidth: !head.wide
                    Layout.preferredWidth: head.wide ? whole : -1
                    Layout.alignment: Qt.AlignTop
                    spacing: 10
                    PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

                    DropdownButton {
                        id: scope

                        width: Math.min(implicitWidth, 220)
                        symbol: "folder"
                        arrow: true
                        text: report.view.scopeName
                        tip: "Which project's spending to show"
                        Accessible.name: "Project, " + text
                        onOpening: choices = report.view.scopes()
                    }
                    SegmentedPicker {
                        id: periods

                        title: "Period"
                        choices: report.view.periods
                        selection: report.view.period
                        onChosen: value => report.view.period = value
                    }
                    PeloraButton {
                        id: saving

                        symbol: "square.and.arrow.up"
                        text: "Export CSV…"
                        tip: "One row per output, for a spreadsheet or an invoice"
                        enabled: report.view.canExport
                        onClicked: report.view.exportCharges()
                    }
                }
            }
            SegmentedPicker {
                title: "View"
                choices: report.view.views
                selection: report.view.showing
                onChosen: value => report.view.showing = value
            }
            CostSummaryView {
                visible: report.view.content === CostReportViewModel.Summary
                summary: report.view.summary
                bars: report.view.bars
            }
            CostCard {
                id: list

                Layout.fillWidth: true
                visible: report.view.content === CostReportViewModel.List
                title: "Charges"
                detail: report.view.chargesDetail

                Item { implicitHeight: rows.implicitHeight }
            }
            QuietEmptyState {
                Layout.fillWidth: true
                Layout.minimumHeight: 320
                visible: report.view.content === CostReportViewModel.Empty
                title: "Nothing spent in this period"
                message: report.view.emptyMessage
                widest: 420
            }
        }
        // It lies on its card: a grid follows only the view in which it stands itself.
        TileGrid {
            id: rows

            x: column.x + 16
            y: column.y + list.y + list.contentTop
            width: column.width - 32
            height: implicitHeight
            visible: list.visible
            view: page
            model: report.view.charges
            cell: visible ? Qt.size(width, 55) : Qt.size(0, 0)
            // The linter takes a component of our own list for one that can't see the ids around it.
            delegate: ChargeRowView {
                width: rows.width // qmllint disable unqualified
                height: 55
            }
        }
    }
    WheelScroller {
        id: scroller

        view: page
    }
    Connections {
        target: report.view
        function onBeganAnew() {
            page.contentY = 0;
        }
    }
    KeyboardFrame { }
}
