pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Upkeep

// Tells what is wrong in the workspace, and mends it.
Sheet {
    id: sheet

    required property WorkspaceHealthViewModel view

    visible: view.showingWorkspaceHealth
    implicitWidth: 680
    implicitHeight: 680
    padding: 0
    background: PeloraPresented {
        radius: 10
        color: PeloraTheme.window
    }
    onAboutToShow: page.contentY = 0
    onClosed: view.forget()

    component Line: Rectangle {
        Layout.fillWidth: true
        implicitHeight: 1
        color: PeloraTheme.border
    }
    component Remark: RowLayout {
        id: remark

        property alias symbol: symbol.name
        property alias text: text.text
        property alias font: text.font
        property bool good

        width: parent?.width ?? 0
        visible: text.text
        spacing: 6

        Symbol {
            id: symbol

            Layout.alignment: Qt.AlignTop
            size: text.font.pixelSize + 2
            color: remark.good ? PeloraTheme.leafText : PeloraTheme.warning
        }
        PeloraText {
            id: text

            Layout.fillWidth: true
            wrapMode: Text.Wrap
            color: symbol.color
        }
    }

    contentItem: ColumnLayout {
        spacing: 0
        Accessible.role: Accessible.Dialog
        Accessible.name: "Workspace Health"
        Accessible.description: sheet.view.subtitle
        Keys.onPressed: event => event.accepted = scroller.press(event.key)
        Keys.onUpPressed: scroller.show(page.contentY - 60, page.contentY)
        Keys.onDownPressed: scroller.show(page.contentY, page.contentY + page.height + 60)

        RowLayout {
            Layout.margins: 22
            spacing: 12

            Symbol {
                Layout.alignment: Qt.AlignTop
                name: "heart.text.clipboard"
                size: 25
                color: PeloraTheme.rose
            }
            ColumnLayout {
                spacing: 4

                PeloraText {
                    text: "Workspace Health"
                    font.pixelSize: 20
                    font.weight: Font.DemiBold
                    Accessible.role: Accessible.Heading
                }
                PeloraText {
                    Layout.fillWidth: true
                    text: sheet.view.subtitle
                    elide: Text.ElideMiddle
                    font: PeloraTheme.callout
                    color: PeloraTheme.secondary
                }
            }
            Spinner {
                Layout.alignment: Qt.AlignTop
                Layout.topMargin: 5
                visible: sheet.view.checking || sheet.view.busy
            }
        }
        Line { }
        UprightFlickable {
            id: page

            Layout.fillWidth: true
            Layout.fillHeight: true
            contentHeight: column.height + 44

            WheelScroller {
                id: scroller

                view: page
            }
            Column {
                id: column

                x: 22
                y: 22
                width: page.width - 44
                spacing: 12

                Remark {
                    visible: sheet.view.hasReport
                    symbol: sheet.view.summarySymbol
                    text: sheet.view.summary
                    font: PeloraTheme.headline
                    good: sheet.view.healthy
                }
                Remark {
                    symbol: sheet.view.failed ? "exclamationmark.circle" : "checkmark.circle"
                    text: sheet.view.feedback
                    font: PeloraTheme.callout
                    good: !sheet.view.failed
                    onTextChanged: page.contentY = 0 // the button that led here may be far below
                }
                PeloraText {
                    width: parent.width
                    visible: !sheet.view.hasReport
                    topPadding: 24
                    bottomPadding: 24
                    text: sheet.view.summary
                    wrapMode: Text.Wrap
                    color: PeloraTheme.secondary
                }
                Flow {
                    width: parent.width
                    spacing: 12

                    Repeater {
                        model: sheet.visible ? sheet.view.sections.length : 0 // the next time all lists are folded again

                        HealthSectionView {
                            required property int index

                            width: index > 2 && sheet.view.lastTwoAreShort ? (column.width - 12) / 2 : column.width
                            section: sheet.view.sections[index] ?? {}
                        }
                    }
                }
                PeloraText {
                    width: parent.width
                    visible: sheet.view.hasReport
                    topPadding: 2
                    text: "This checks files and information Pelora knows about. It can’t always tell whether details were never "
                        + "saved or were removed. A workspace backup is still the best way to recover lost information."
                    wrapMode: Text.Wrap
                    font: PeloraTheme.caption
                    color: PeloraTheme.secondary
                }
            }
        }
        Line { }
        RowLayout {
            Layout.leftMargin: 22
            Layout.rightMargin: 22
            Layout.topMargin: 14
            Layout.bottomMargin: 14

            PeloraButton {
                text: "Check Again"
                enabled: sheet.view.canCheck
                onClicked: sheet.view.checkAgain()
            }
            Item { Layout.fillWidth: true }
            PeloraButton {
                text: "Done"
                prominent: true
                shortcut: "Return"
                onClicked: sheet.view.close()
            }
        }
    }
}
