import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery

// Lets the user tick items of the library, inside another panel or as all that a sheet holds.
Item {
    id: chooser

    required property MediaChooserModel items
    property bool embedded: false

    signal done

    implicitWidth: 420
    implicitHeight: 340
    onVisibleChanged: items.listing = visible
    Component.onCompleted: items.listing = visible

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: chooser.embedded ? 12 : 14
        spacing: 12

        RowLayout {
            visible: !chooser.embedded
            spacing: 8

            PeloraText {
                Layout.fillWidth: true
                text: chooser.items.title
                elide: Text.ElideRight
                font: PeloraTheme.headline
                Accessible.role: Accessible.Heading
            }
            PeloraText {
                text: chooser.items.tickedCount
                font: PeloraTheme.tabular(PeloraTheme.body)
                color: PeloraTheme.secondary
            }
            PeloraButton {
                text: "Done"
                onClicked: chooser.done()
            }
        }
        PeloraField {
            Layout.fillWidth: true
            text: chooser.items.search
            placeholderText: "Search media"
            onTextEdited: chooser.items.search = text
            Keys.onDownPressed: grid.forceActiveFocus(Qt.TabFocusReason)
        }
        ItemGrid {
            id: grid

            readonly property real pictureHeight: chooser.embedded ? 96 : 75

            Layout.fillWidth: true
            Layout.fillHeight: true
            items: chooser.items
            narrowest: chooser.embedded ? 120 : 90
            tileHeight: pictureHeight + 20
            rowGap: 12
            title: chooser.items.title
            // The linter takes a component of our own grid for one that can't see the ids around it.
            delegate: MediaChooserTile {
                items: chooser.items // qmllint disable unqualified
                width: grid.tileWidth // qmllint disable unqualified
                pictureHeight: grid.pictureHeight // qmllint disable unqualified
            }

            Connections {
                target: chooser.items
                function onSearchChanged() {
                    grid.showTop();
                }
            }
        }
    }
}
