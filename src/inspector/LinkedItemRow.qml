import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Preview
import Pelora.Inspector

// An item that has to do with the inspected one, which a click opens; or what is left to say of one that was deleted for good.
T.AbstractButton {
    id: line

    required property Inspector inspector
    required property var row // LinkedItem
    readonly property bool there: row.name

    implicitHeight: 36
    enabled: there
    focusPolicy: Qt.TabFocus
    Accessible.name: there ? `${row.label} ${row.name}` : row.label
    onClicked: inspector.open(row.asset)
    onDoubleClicked: { } // by then, another item's relative may stand here
    Keys.onReturnPressed: clicked()

    contentItem: RowLayout {
        spacing: 8

        AssetThumbnail {
            Layout.preferredWidth: 32
            Layout.preferredHeight: 32
            visible: line.there
            url: line.row.thumbnail
            type: line.row.type
            topRadius: 4
            bottomRadius: 4
        }
        Symbol {
            visible: !line.there
            name: "trash.slash"
            size: 12
            color: PeloraTheme.secondary
        }
        ColumnLayout {
            Layout.fillWidth: true
            spacing: 3

            PeloraText {
                Layout.fillWidth: true
                text: line.row.label
                elide: Text.ElideRight
                font: PeloraTheme.subheadline
                color: PeloraTheme.secondary
            }
            PeloraText {
                Layout.fillWidth: true
                visible: line.there
                text: line.row.name
                elide: Text.ElideMiddle
                font: PeloraTheme.subheadline
            }
        }
        Symbol {
            visible: line.there
            name: "chevron.right"
            size: 9
            color: PeloraTheme.rose
        }
    }
    background: Rectangle {
        x: -4
        width: parent.width + 8
        radius: 5
        color: Qt.alpha(PeloraTheme.text, hover.inside && line.enabled ? 0.07 : 0)

        FocusRing { visible: line.activeFocus }
    }

    QuietHover { id: hover }
}
