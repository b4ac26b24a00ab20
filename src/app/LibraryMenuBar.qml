pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// The menus of the library window, and their shortcuts.
T.MenuBar {
    id: bar

    required property Commands commands

    implicitWidth: contentItem.implicitWidth
    implicitHeight: 28
    leftPadding: 6
    focusPolicy: Qt.NoFocus

    ChoiceMenu {
        title: "&File"
        onAboutToShow: fill(bar.commands.menu(Commands.File))
    }
    ChoiceMenu {
        title: "&Edit"
        onAboutToShow: fill(bar.commands.menu(Commands.Edit))
    }
    ChoiceMenu {
        title: "&Workspace"
        onAboutToShow: fill(bar.commands.menu(Commands.Workspace))
    }

    contentItem: Row {
        Repeater { model: bar.contentModel }
    }
    background: Rectangle { color: PeloraTheme.sidebar }
    delegate: T.MenuBarItem {
        id: title

        implicitWidth: implicitContentWidth + 20
        implicitHeight: bar.height
        text: menu.title
        Accessible.name: text.replace("&", "")

        contentItem: Text {
            text: title.text.replace("&", "")
            textFormat: Text.PlainText
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            font: PeloraTheme.callout
            color: PeloraTheme.text
        }
        background: Item {
            Rectangle {
                anchors.fill: parent
                anchors.topMargin: 3
                anchors.bottomMargin: 3
                radius: 4
                color: PeloraTheme.selection
                visible: title.highlighted || title.hovered
            }
        }
    }

    Instantiator {
        model: bar.commands.shortcuts

        Shortcut {
            required property string modelData

            sequence: modelData
            onActivated: bar.commands.press(modelData)
        }
    }
}
