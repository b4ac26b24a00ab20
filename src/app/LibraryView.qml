import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Billing
import Pelora.Gallery
import Pelora.Inspector
import Pelora.App

// The columns of the library window, and the rows of its central one.
T.SplitView {
    id: layout

    required property RootViewModel root
    // For each of the side columns, beyond the least that all three need. A window of 712 has enough.
    readonly property real spare: Math.max(0, width - 180 - 170 - 280 - 2) / 2

    handle: Rectangle {
        id: divider

        implicitWidth: 1
        z: 1
        color: PeloraTheme.border
        // One point is hard to meet. At the left there may be a scroll bar.
        containmentMask: Item {
            x: -2
            width: 9
            height: divider.height
        }
    }

    SidebarColumn {
        T.SplitView.minimumWidth: 180
        T.SplitView.preferredWidth: 200
        T.SplitView.maximumWidth: Math.min(180 + layout.spare, 220)
        visible: layout.root.navigation.sidebarVisible
        root: layout.root
    }
    ColumnLayout {
        T.SplitView.fillWidth: true
        T.SplitView.minimumWidth: 170 // so that all three fit into half of a screen
        spacing: 0

        WindowHeader {
            Layout.fillWidth: true
            root: layout.root
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: PeloraTheme.border
        }
        UpdateBanner {
            Layout.fillWidth: true
            visible: notice.title
            notice: layout.root.updateNotice
        }
        DemoBanner {
            Layout.fillWidth: true
            visible: layout.root.payment.demo
        }
        TemporaryFolderBanner {
            Layout.fillWidth: true
            visible: layout.root.chooser.temporary
            chooser: layout.root.chooser
            backup: layout.root.upkeep.backup
        }
        NavigationRow {
            Layout.fillWidth: true
            root: layout.root
        }
        ActiveFilterBar {
            Layout.fillWidth: true
            visible: layout.root.navigation.viewingGallery && view.active.length
            view: layout.root.gallery.filters
        }
        CentralWorkspace {
            Layout.fillWidth: true
            Layout.fillHeight: true
            pages: layout.root.pages
            view: layout.root.central
            arrivals: layout.root.arrivals
            gallery: layout.root.gallery.grid
            onVisibleChanged: {
                if (visible)
                    takeKeyboard();
            }
        }
        StatusView {
            Layout.fillWidth: true
            view: layout.root.status
            pages: layout.root.pages
            gallery: layout.root.gallery.grid
            viewingGallery: layout.root.navigation.viewingGallery
        }
    }
    InspectorColumn {
        T.SplitView.minimumWidth: 280
        T.SplitView.preferredWidth: 300
        T.SplitView.maximumWidth: Math.min(280 + layout.spare, 320)
        visible: inspector.visible
        inspector: layout.root.inspector
    }
}
