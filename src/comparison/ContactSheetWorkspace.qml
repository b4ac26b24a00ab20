import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Jobs
import Pelora.Gallery
import Pelora.Comparison

// One contact sheet: results side by side.
FocusScope {
    id: sheet

    required property ContactSheetWorkspaceViewModel view
    readonly property comparisonGrid grid: view.grid(width, view.count, view.narrowest)

    onVisibleChanged: {
        if (visible)
            area.focus = true; // and no button above it
    }
    Keys.onPressed: event => {
        event.accepted = view.press(event.key, grid.columns, event.isAutoRepeat) || scroller.press(event.key);
    }

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        ContactSheetHeader {
            Layout.fillWidth: true
            view: sheet.view
            onAddAsked: chooser.open()
        }
        FocusScope {
            id: area

            Layout.fillWidth: true
            Layout.fillHeight: true
            focus: true
            clip: true
            activeFocusOnTab: true
            Accessible.role: Accessible.List
            Accessible.name: "Contact sheet"

            MouseArea {
                anchors.fill: parent
                onPressed: area.forceActiveFocus(Qt.MouseFocusReason)
            }
            UprightFlickable {
                id: flickable

                anchors.fill: parent
                contentHeight: cards.height + 32
                pixelAligned: true

                TileGrid {
                    id: cards

                    x: 16
                    y: 16
                    height: implicitHeight - 22
                    view: flickable
                    model: sheet.view.cells
                    columns: sheet.grid.columns
                    focusedRow: sheet.view.focusedRow
                    cell: Qt.size(sheet.grid.cardWidth + 16, sheet.grid.previewHeight + longest.height + 106 + 22)
                    // The linter takes a component of our own grid for one that can't see the ids around it.
                    delegate: CompareAssetCard {
                        view: sheet.view // qmllint disable unqualified
                        inSight: flickable.contentY < cards.y + y + height && cards.y + y < flickable.contentY + flickable.height // qmllint disable unqualified
                        previewHeight: sheet.grid.previewHeight // qmllint disable unqualified
                        width: sheet.grid.cardWidth // qmllint disable unqualified
                    }
                    otherRole: "isCard"
                    otherDelegate: JobPlaceholder {
                        jobs: sheet.view.jobs // qmllint disable unqualified
                        inSight: flickable.contentY < cards.y + y + height && cards.y + y < flickable.contentY + flickable.height // qmllint disable unqualified
                        width: sheet.grid.cardWidth // qmllint disable unqualified
                        height: sheet.grid.previewHeight + 47 // qmllint disable unqualified
                        dismissable: false
                    }
                }
            }
            WheelScroller {
                id: scroller

                view: flickable
            }
            Connections {
                target: sheet.view
                function onReached(row) {
                    const place = cards.place(row);
                    scroller.show(place.top, place.bottom - 22 + 32);
                }
            }
            QuietEmptyState {
                anchors.centerIn: parent
                visible: sheet.view.empty
                title: "Build your contact sheet"
                message: "Add media to compare prompts, models, and results side by side."
            }
            ChoiceMenu { id: menu }
            MenuKeys {
                target: area
                onActivated: {
                    const choices = sheet.view.focusedMenu();
                    const place = cards.place(sheet.view.focusedRow);
                    if (choices.length)
                        menu.openAt(cards, place.x + place.width / 2, place.y + sheet.grid.previewHeight, choices);
                }
            }
            KeyboardFrame { }
        }
    }
    // How much room the cards need for their prompts
    PeloraText {
        id: longest

        width: sheet.grid.cardWidth
        visible: false
        text: sheet.view.longestPrompt
        wrapMode: Text.Wrap
        maximumLineCount: 3
        font: PeloraTheme.subheadline
    }
    MediaChooserSheet {
        id: chooser

        items: sheet.view.chooser
    }
}
