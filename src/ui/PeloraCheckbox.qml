import QtQuick
import QtQuick.Templates as T
import Pelora.Ui

T.CheckBox {
    id: box

    property string tip
    property bool ringed: activeFocus

    implicitWidth: leftPadding + implicitContentWidth
    implicitHeight: Math.max(implicitContentHeight, 15)
    leftPadding: text ? 22 : 15
    font: PeloraTheme.body
    opacity: enabled ? 1 : 0.5
    focusPolicy: Qt.TabFocus
    Accessible.name: text || tip
    Accessible.description: text ? tip : ""
    Tip.text: tip

    indicator: Rectangle {
        y: (box.height - height) / 2
        width: 15
        height: 15
        radius: 4
        color: box.checked ? PeloraTheme.rose : PeloraTheme.control
        border.width: 1.2
        border.color: box.checked ? PeloraTheme.rose : Qt.alpha(PeloraTheme.text, 0.55)

        Symbol {
            anchors.centerIn: parent
            visible: box.checked
            name: "checkmark"
            size: 9
            bold: true
            color: "white"
        }
        FocusRing { visible: box.ringed }
    }
    contentItem: Text {
        verticalAlignment: Text.AlignVCenter
        text: box.text
        textFormat: Text.PlainText
        elide: Text.ElideRight
        font: box.font
        color: PeloraTheme.text
    }
}
