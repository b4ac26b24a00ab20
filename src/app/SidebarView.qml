pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// Where the gallery looks: places and projects. With the keyboard here, the arrow keys step through them.
FocusScope {
    id: sidebar

    required property SidebarViewModel view
    readonly property bool calling: Window.activeFocusItem === list

    function open(location) {
        view.open(location);
        forceActiveFocus(Qt.MouseFocusReason);
    }

    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: "Sidebar"
    Keys.onUpPressed: view.step(-1)
    Keys.onDownPressed: view.step(1)
    Keys.onReturnPressed: event => event.accepted = view.renameProject()
    Keys.onEnterPressed: event => event.accepted = view.renameProject()

    component Caption: Text {
        leftPadding: 10
        bottomPadding: 6
        font.pixelSize: 10
        font.weight: Font.Medium
        font.letterSpacing: 1.2
        color: PeloraTheme.secondary
    }

    ChoiceMenu { id: menu }
    MenuKeys {
        target: sidebar
        onActivated: {
            const row = sidebar.Window.activeFocusItem as ProjectRow;
            if (row)
                menu.openAt(row, 20, row.height, sidebar.view.menu(row.location));
        }
    }
    Connections {
        target: sidebar.view
        function onReached(project) {
            if (project < 0)
                list.contentY = list.originY - list.topMargin;
            else
                list.positionViewAtIndex(project, ListView.Contain);
        }
    }
    ListView {
        id: list

        anchors.fill: parent
        anchors.leftMargin: 10
        anchors.rightMargin: 10
        topMargin: 18 + places.height
        bottomMargin: 10 + archive.height
        spacing: 3
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        keyNavigationEnabled: false
        currentIndex: -1
        focus: true
        onTopMarginChanged: contentY = originY - topMargin // or else a low window begins at the list's end
        reuseItems: true
        model: sidebar.view.projects
        delegate: ProjectRow {
            width: list.width
            view: sidebar.view
            called: selected && sidebar.calling
            onClicked: sidebar.open(location)
            onMenuAsked: menu.openAtPointer(view.menu(location))
        }
        T.ScrollBar.vertical: PeloraScrollBar {
            parent: sidebar
            x: sidebar.width - width
            height: sidebar.height
        }

        TabScroller {
            view: list
            margin: 8
        }
        Column {
            id: places

            parent: list.contentItem
            y: list.originY - height
            width: list.width
            spacing: 3

            Caption { text: "WORKSPACE" }
            Repeater {
                model: sidebar.view.places

                SidebarRow {
                    id: place

                    required property int index
                    required property var modelData // SidebarPlace

                    width: list.width
                    symbol: modelData.symbol
                    text: modelData.title
                    selected: modelData.location === sidebar.view.selected
                    passed: modelData.isPage
                    called: selected && sidebar.calling && !passed
                    count: sidebar.view.counts[index]
                    countColor: PeloraTheme.rose
                    onClicked: sidebar.open(modelData.location)

                    FileDropArea {
                        enabled: place.modelData.takesFiles
                        onReceived: files => sidebar.view.receive(files, place.modelData.location)
                    }
                }
            }
            Item {
                width: list.width
                height: 17 + caption.height

                Caption {
                    id: caption

                    y: 17
                    text: "PROJECTS"
                }
                SymbolButton {
                    anchors.right: parent.right
                    y: caption.y + Math.round((caption.height - 6 - height) / 2)
                    size: 12
                    symbol: "plus"
                    tip: "New Project · Ctrl+N"
                    onClicked: sidebar.view.newProject()
                }
            }
        }
        Column {
            id: archive

            property bool open: false

            parent: list.contentItem
            y: list.originY + list.contentHeight
            width: list.width
            spacing: 3

            PeloraText {
                visible: !sidebar.view.projects.count && !sidebar.view.archived.count
                padding: 10
                text: "Create a project to begin."
                font: PeloraTheme.callout
                color: PeloraTheme.secondary
            }
            Item {
                width: list.width
                height: 9
                visible: sidebar.view.archived.count
            }
            SidebarRow {
                width: list.width
                visible: sidebar.view.archived.count
                symbol: archive.open ? "chevron.down" : "chevron.right"
                text: "Archived"
                passed: true
                onClicked: archive.open = !archive.open
            }
            Repeater {
                model: archive.open ? sidebar.view.archived : null

                ProjectRow {
                    width: list.width
                    passed: true
                    view: sidebar.view
                    onClicked: {
                        sidebar.open(location);
                        forceActiveFocus(); // for the menu key, also if it was shown already
                    }
                    onMenuAsked: menu.openAtPointer(view.menu(location))
                }
            }
        }
    }
    EdgeScroller { view: list; upper: true }
    EdgeScroller { view: list; upper: false }
    KeyboardFrame { }
}
