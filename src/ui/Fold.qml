import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// A title, by which the user folds what belongs to it open and shut.
Column {
    id: fold

    required property string title
    property string symbol
    property string tip
    property bool expanded: false
    property font font: PeloraTheme.callout
    default property alias contents: body.data

    Layout.fillWidth: true
    spacing: 8

    PlainButton {
        width: parent.width
        text: fold.title
        tip: fold.tip
        font: fold.font
        Accessible.description: (fold.expanded ? "Open" : "Closed") + (fold.tip ? ", " + fold.tip : "")
        onClicked: fold.expanded = !fold.expanded

        contentItem: RowLayout {
            spacing: 5

            Symbol {
                Layout.preferredWidth: 10
                name: fold.expanded ? "chevron.down" : "chevron.right"
                size: 9
                color: PeloraTheme.secondary
            }
            Symbol {
                visible: name
                name: fold.symbol
                size: 12
                color: PeloraTheme.rose
            }
            Text {
                Layout.fillWidth: true
                text: fold.title
                textFormat: Text.PlainText
                elide: Text.ElideRight
                font: fold.font
                color: PeloraTheme.text
            }
        }
    }
    ColumnLayout {
        id: body

        width: parent.width
        visible: fold.expanded
        spacing: 8
    }
}
