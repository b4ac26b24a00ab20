import QtQuick
import Pelora.Ui
import Pelora.App

// Searches what the window shows. Results of the gallery show as soon as the user turns to the field. Tab only passes through it.
PeloraField {
    id: field

    required property SearchViewModel view

    implicitWidth: 340
    implicitHeight: 28
    leftPadding: 29
    rightPadding: clear.visible ? 29 : 9
    topPadding: 6
    bottomPadding: 6
    text: view.text
    placeholderText: view.placeholder
    onTextEdited: {
        view.text = text;
        if (text)
            view.begin();
    }
    onActiveFocusChanged: {
        if (activeFocus && (focusReason === Qt.MouseFocusReason || focusReason === Qt.ShortcutFocusReason))
            view.begin();
    }

    background: Rectangle {
        radius: 4
        color: PeloraTheme.elevated
        border.color: field.activeFocus ? PeloraTheme.rose : PeloraTheme.border
    }

    Symbol {
        x: 9
        height: parent.height
        name: "magnifyingglass"
        size: 13
        color: PeloraTheme.secondary
    }
    SymbolButton {
        id: clear

        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        visible: field.text
        symbol: "xmark.circle.fill"
        size: 11
        symbolColor: PeloraTheme.secondary
        tip: "Clear search"
        onClicked: field.view.text = ""
    }
}
