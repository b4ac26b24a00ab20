import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Gallery
import Pelora.App

// The row above the gallery or an item: the way back and to the next one, what is searched for, and in which order.
Item {
    id: navigation

    required property RootViewModel root

    implicitHeight: row.implicitHeight + 16

    RowLayout {
        id: row

        anchors.fill: parent
        anchors.margins: 8
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        spacing: 12

        ReturnButton { view: navigation.root.central }
        SearchField {
            id: search

            Layout.fillWidth: true
            Layout.maximumWidth: 340
            view: navigation.root.search
        }
        FilterButton {
            visible: navigation.root.library.viewingGallery
            view: navigation.root.gallery.filters
        }
        SortButton {
            visible: navigation.root.library.viewingGallery
            view: navigation.root.gallery.filters
        }
        PeloraCheckbox {
            visible: navigation.root.search.globalOffered
            font: PeloraTheme.callout
            text: "Include global references"
            checked: navigation.root.search.includeGlobal
            onToggled: navigation.root.search.includeGlobal = checked
        }
        Item { Layout.fillWidth: true }
        StepButtons { view: navigation.root.central }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            visible: navigation.root.trash.offered
            enabled: navigation.root.trash.enabled
            text: "Empty Trash…"
            onClicked: navigation.root.trash.ask()
        }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            visible: navigation.root.library.viewingReferences
            symbol: "plus"
            text: "Add New Reference"
            onClicked: navigation.root.library.addReference()
        }
    }

    Connections {
        target: navigation.root.bus
        function onPeloraSearch() {
            search.forceActiveFocus(Qt.ShortcutFocusReason);
            search.selectAll();
        }
    }
}
