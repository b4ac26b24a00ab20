import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.App

// The columns of the library window, and the rows of its central one.
T.SplitView {
    id: layout

    required property RootView root

    handle: Rectangle {
        implicitWidth: 1
        color: PeloraTheme.border
    }

    ColumnLayout {
        T.SplitView.fillWidth: true
        T.SplitView.minimumWidth: 350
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
        TemporaryFolderBanner {
            Layout.fillWidth: true
            visible: layout.root.chooser.temporary
            chooser: layout.root.chooser
        }
        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true

            RoseMark {
                anchors.centerIn: parent
                width: 64
                height: 88
            }
        }
    }
}
