pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Gallery

// A contact sheet, or what else is kept, with what can be done with it.
FocusScope {
    id: card

    required property CardBrowser view
    required property savedCard saved

    signal renameAsked(Item button)
    signal menuAsked(bool atPointer)

    implicitHeight: content.implicitHeight + 20
    Accessible.role: Accessible.ListItem
    Accessible.name: saved.title
    Keys.onDeletePressed: event => {
        if (!event.isAutoRepeat && !saved.generating)
            view.askDeletion(saved);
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
            Accessible.name: card.saved.title
            Tip.text: card.saved.trashed ? card.view.restoreTip : card.view.openTip
            Keys.onReturnPressed: clicked()
            Keys.onEnterPressed: clicked()
            onClicked: card.view.open(card.saved)

            FocusRing { visible: summary.activeFocus }

            contentItem: ColumnLayout {
                spacing: 8

                RowLayout {
                    AccentIconLabelStyle {
                        symbol: card.saved.symbol
                        text: card.saved.kind
                        font.family: PeloraTheme.caption.family
                        font.pixelSize: 10
                        font.weight: Font.DemiBold
                        color: PeloraTheme.secondary
                        symbolColor: PeloraTheme.secondary
                    }
                    Item { Layout.fillWidth: true }
                    PeloraText {
                        text: card.saved.size
                        font: PeloraTheme.tabular(PeloraTheme.subheadline)
                        color: PeloraTheme.secondary
                    }
                }
                ThumbnailMosaic {
                    Layout.fillWidth: true
                    implicitHeight: 140
                    visible: !card.saved.inRow
                    urls: card.saved.inRow ? [] : card.saved.pictures
                    types: card.saved.types
                    fitOne: true
                    fitMany: true
                    gap: 3
                    radius: 4
                }
                ThumbnailRow {
                    Layout.fillWidth: true
                    implicitHeight: 90
                    visible: card.saved.inRow
                    urls: card.saved.inRow ? card.saved.pictures : []
                    surroundings: PeloraTheme.elevated
                }
                PeloraText {
                    Layout.fillWidth: true
                    text: card.saved.title
                    wrapMode: Text.Wrap
                    maximumLineCount: card.saved.inRow ? 2 : 3
                    elide: Text.ElideRight
                    horizontalAlignment: Text.AlignLeft
                    font.weight: Font.DemiBold
                    Tip.text: text
                }
                Repeater {
                    model: card.saved.details.length

                    Line {
                        required property int index

                        text: card.saved.details[index]
                    }
                }
                Line {
                    text: card.saved.date
                    font: PeloraTheme.subheadline
                }
                AccentIconLabelStyle {
                    visible: card.saved.generating
                    symbol: "sparkle"
                    text: "Generating"
                    color: PeloraTheme.rose
                }
                Line {
                    visible: card.saved.needsAttention
                    text: "Needs attention"
                }
            }
        }
        RowLayout {
            Layout.alignment: Qt.AlignBottom
            spacing: 10

            PlainButton {
                visible: !card.saved.trashed
                text: card.view.openTitle
                onClicked: card.view.open(card.saved)
            }
            PlainButton {
                visible: card.saved.trashed
                text: "Restore"
                onClicked: card.view.restore(card.saved)
                onDoubleClicked: { } // or the second click would meet the next card
            }
            Item { Layout.fillWidth: true }
            PlainButton {
                id: rename

                visible: !card.saved.trashed
                text: "Rename"
                onClicked: card.renameAsked(rename)
            }
            SymbolButton {
                visible: !card.saved.trashed
                side: 20
                symbol: "trash"
                tip: card.view.deleteTip
                enabled: !card.saved.generating
                onClicked: card.view.askDeletion(card.saved)
            }
            PlainButton {
                visible: card.saved.trashed
                text: "Delete Permanently"
                color: PeloraTheme.destructive
                onClicked: card.view.askDeletion(card.saved)
            }
        }
    }
}
