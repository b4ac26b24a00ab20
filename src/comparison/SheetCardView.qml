import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Comparison

// One saved contact sheet, with what can be done with it.
FocusScope {
    id: card

    required property SheetBrowserViewModel view
    required property sheetCard sheet

    signal renameAsked(Item button)
    signal menuAsked(bool atPointer)

    implicitHeight: content.implicitHeight + 20
    Accessible.role: Accessible.ListItem
    Accessible.name: sheet.title
    Keys.onDeletePressed: event => {
        if (!event.isAutoRepeat && !sheet.generating)
            view.askDeletion(sheet);
    }

    component Line: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }

    Rectangle {
        anchors.fill: parent
        radius: 4
        color: PeloraTheme.elevated
        border.color: PeloraTheme.border
    }
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: card.menuAsked(true)
    }
    MenuKeys {
        target: card
        onActivated: card.menuAsked(false)
    }
    ColumnLayout {
        id: content

        x: 10
        y: 10
        width: card.width - 20
        height: card.height - 20
        spacing: 10

        T.AbstractButton {
            id: summary

            Layout.fillWidth: true
            Layout.alignment: Qt.AlignTop
            implicitHeight: implicitContentHeight
            focusPolicy: Qt.TabFocus
            Accessible.name: card.sheet.title
            Tip.text: card.sheet.trashed ? "Restore this contact sheet to open it" : "Open contact sheet"
            Keys.onReturnPressed: clicked()
            Keys.onEnterPressed: clicked()
            onClicked: card.view.open(card.sheet)

            FocusRing { visible: summary.visualFocus }

            contentItem: ColumnLayout {
                spacing: 8

                RowLayout {
                    AccentIconLabelStyle {
                        symbol: "rectangle.split.2x2"
                        text: "CONTACT SHEET"
                        font.family: PeloraTheme.caption.family
                        font.pixelSize: 10
                        font.weight: Font.DemiBold
                        color: PeloraTheme.secondary
                        symbolColor: PeloraTheme.secondary
                    }
                    Item { Layout.fillWidth: true }
                    PeloraText {
                        text: card.sheet.outputs
                        font: PeloraTheme.tabular(PeloraTheme.subheadline)
                        color: PeloraTheme.secondary
                    }
                }
                ThumbnailMosaic {
                    Layout.fillWidth: true
                    implicitHeight: 140
                    urls: card.sheet.pictures
                    types: card.sheet.types
                    fitOne: true
                    fitMany: true
                    gap: 3
                    radius: 4
                }
                PeloraText {
                    Layout.fillWidth: true
                    text: card.sheet.title
                    wrapMode: Text.Wrap
                    maximumLineCount: 3
                    elide: Text.ElideRight
                    font.weight: Font.DemiBold
                    Tip.text: text
                }
                Line { text: card.sheet.models }
                Line { text: card.sheet.place }
                Line {
                    text: card.sheet.date
                    font: PeloraTheme.subheadline
                }
                AccentIconLabelStyle {
                    visible: card.sheet.generating
                    symbol: "sparkle"
                    text: "Generating"
                    color: PeloraTheme.rose
                }
                Line {
                    visible: card.sheet.needsAttention
                    text: "Needs attention"
                }
            }
        }
        RowLayout {
            Layout.alignment: Qt.AlignBottom
            spacing: 10

            PlainButton {
                visible: !card.sheet.trashed
                text: "Compare"
                onClicked: card.view.open(card.sheet)
            }
            PlainButton {
                visible: card.sheet.trashed
                text: "Restore"
                onClicked: card.view.restore(card.sheet)
                onDoubleClicked: { } // or the second click would meet the next sheet
            }
            Item { Layout.fillWidth: true }
            PlainButton {
                id: rename

                visible: !card.sheet.trashed
                text: "Rename"
                onClicked: card.renameAsked(rename)
            }
            SymbolButton {
                visible: !card.sheet.trashed
                side: 20
                symbol: "trash"
                tip: "Delete contact sheet"
                enabled: !card.sheet.generating
                onClicked: card.view.askDeletion(card.sheet)
            }
            PlainButton {
                visible: card.sheet.trashed
                text: "Delete Permanently"
                color: PeloraTheme.destructive
                onClicked: card.view.askDeletion(card.sheet)
            }
        }
    }
}
