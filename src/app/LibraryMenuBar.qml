pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell

// The menus of the library window, and their shortcuts. (Qt's own menu bar goes on opening menus after one was dismissed.)
Rectangle {
    id: bar

    required property Commands commands
    property int current: -1 // the title whose menu is open

    function show(index) {
        const title = titles.itemAt(index);
        menu.close();
        current = index;
        menu.fill(commands.menu([Commands.File, Commands.Edit, Commands.Workspace][index]));
        menu.popup(title, 0, title.height);
    }

    implicitHeight: 28
    color: PeloraTheme.sidebar
    Accessible.role: Accessible.MenuBar

    ChoiceMenu {
        id: menu

        onAboutToHide: bar.current = -1

        // The window's own shortcuts wait while a menu is open.
        Instantiator {
            model: titles.count

            Shortcut {
                required property int index

                sequence: "Alt+" + titles.model[index][0]
                enabled: menu.visible
                onActivated: bar.show(index)
            }
        }
        // An open submenu hears these keys itself.
        Shortcut {
            sequence: "Left"
            enabled: menu.visible
            onActivated: bar.show((bar.current + titles.count - 1) % titles.count)
        }
        Shortcut {
            sequence: "Right"
            enabled: menu.visible && !(menu.itemAt(menu.currentIndex) as T.MenuItem)?.subMenu
            onActivated: bar.show((bar.current + 1) % titles.count)
        }
    }
    Row {
        x: 6

        Repeater {
            id: titles

            model: ["File", "Edit", "Workspace"]

            T.MenuItem {
                id: title

                required property int index
                required property string modelData

                implicitWidth: implicitContentWidth + 20
                implicitHeight: bar.height
                text: modelData
                focusPolicy: Qt.NoFocus
                hoverEnabled: true
                Accessible.name: text
                onClicked: bar.show(index)
                onHoveredChanged: {
                    if (hovered && bar.current >= 0 && bar.current !== index)
                        bar.show(index);
                }

                contentItem: Text {
                    text: title.text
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
                        color: bar.current === title.index ? PeloraTheme.selection : Qt.alpha(PeloraTheme.text, title.hovered ? 0.07 : 0)
                    }
                }

                Shortcut {
                    sequences: title.index ? ["Alt+" + title.text[0]] : ["Alt+" + title.text[0], "F10"]
                    onActivated: bar.show(title.index)
                }
            }
        }
    }
    Instantiator {
        model: bar.commands.shortcuts

        Shortcut {
            required property string modelData

            sequence: modelData
            context: modelData === "Ctrl+Q" ? Qt.ApplicationShortcut : Qt.WindowShortcut // also in Settings and in sheets
            autoRepeat: modelData.endsWith("+Z") // Undo and Redo go on while their keys are held; nobody means to paste again
            onActivated: bar.commands.press(modelData)
        }
    }
}
