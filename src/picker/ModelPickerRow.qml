pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Picker

// A model to choose. In the list the arrow keys lead from one to the next.
T.AbstractButton {
    id: button

    required property ModelPickerViewModel view
    required property modelPickerItem row
    required property bool ringed

    signal menuAsked

    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    leftPadding: 6
    rightPadding: row.removable ? 30 : 6
    verticalPadding: 5
    focusPolicy: Qt.NoFocus
    Accessible.role: view.comparing ? Accessible.CheckBox : Accessible.RadioButton
    Accessible.name: row.spoken
    Accessible.description: row.note
    Accessible.checked: row.marked
    Tip.text: row.hint
    Keys.onReturnPressed: view.choose(row.id)
    Keys.onEnterPressed: view.choose(row.id)
    onClicked: view.choose(row.id)

    contentItem: ColumnLayout {
        opacity: button.row.available ? 1 : 0.55
        spacing: 2

        RowLayout {
            spacing: 8

            Symbol {
                Layout.preferredWidth: 16
                name: button.view.comparing ? (button.row.marked ? "checkmark.square.fill" : "square")
                    : button.row.marked ? "largecircle.fill.circle" : "circle"
                color: button.row.marked ? PeloraTheme.rose : PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                Layout.maximumWidth: Math.ceil(implicitWidth)
                text: button.row.name
                elide: Text.ElideRight
            }
            Rectangle {
                visible: button.row.badge
                implicitWidth: badge.implicitWidth + 8
                implicitHeight: badge.implicitHeight + 3
                radius: 3
                color: "transparent"
                border.color: Qt.alpha(PeloraTheme.rose, 0.45)

                PeloraText {
                    id: badge

                    anchors.centerIn: parent
                    text: button.row.badge
                    font.pixelSize: 9
                    font.weight: Font.DemiBold
                    font.letterSpacing: 0.6
                    color: PeloraTheme.rose
                }
            }
            Item { Layout.fillWidth: true }
            Spinner {
                visible: button.row.adding
                implicitWidth: 12
                implicitHeight: 12
            }
            CreditText {
                visible: !button.row.adding
                plain: button.row.price
                font: PeloraTheme.tabular(PeloraTheme.callout)
                color: PeloraTheme.secondary
            }
        }
        PeloraText {
            Layout.fillWidth: true
            Layout.leftMargin: 24
            visible: text
            text: button.row.note
            elide: Text.ElideRight
            font: PeloraTheme.subheadline
            color: button.row.failed ? PeloraTheme.warning : PeloraTheme.secondary
        }
        Row {
            Layout.leftMargin: 24
            Layout.topMargin: 1
            spacing: 4

            Repeater {
                model: button.row.constraints

                Rectangle {
                    required property string modelData

                    width: chip.implicitWidth + 10
                    height: chip.implicitHeight + 3
                    radius: 3
                    color: Qt.alpha(PeloraTheme.secondary, 0.12)

                    PeloraText {
                        id: chip

                        anchors.centerIn: parent
                        text: parent.modelData
                        font.pixelSize: 10
                        font.weight: Font.Medium
                        color: PeloraTheme.secondary
                    }
                }
            }
        }
    }
    background: Rectangle {
        radius: 4
        color: button.row.marked ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, hover.inside && button.row.available ? 0.05 : 0)

        FocusRing {
            anchors.margins: 0
            corner: 1
            visible: button.ringed
        }
    }

    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.RightButton
        onClicked: button.menuAsked()
    }
    QuietHover { id: hover }
    SymbolButton {
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        anchors.rightMargin: 4
        visible: button.row.removable
        side: 22
        symbol: "xmark.circle.fill"
        symbolColor: PeloraTheme.secondary
        tip: button.row.removeTip
        focusPolicy: Qt.NoFocus
        onClicked: button.view.remove(button.row.id)
    }
}
