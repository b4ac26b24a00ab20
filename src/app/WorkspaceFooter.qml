import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.App

// Names the open workspace, and offers what can be done with it as a whole.
Item {
    id: footer

    required property WorkspaceChooserViewModel chooser
    required property Commands commands

    implicitHeight: row.implicitHeight + 16

    RowLayout {
        id: row

        anchors.fill: parent
        anchors.margins: 8
        anchors.leftMargin: 14
        anchors.rightMargin: 10
        spacing: 8
        Tip.text: footer.chooser.workspacePath

        Symbol {
            name: "internaldrive"
            size: 13
            color: PeloraTheme.secondary
        }
        Text {
            Layout.fillWidth: true
            text: footer.chooser.workspaceName
            textFormat: Text.PlainText
            elide: Text.ElideMiddle
            horizontalAlignment: Text.AlignLeft
            font: PeloraTheme.callout
            color: PeloraTheme.secondary
        }
        SymbolButton {
            id: button

            symbol: "ellipsis"
            color: PeloraTheme.secondary
            Accessible.name: "About this workspace"
            onClicked: menu.visible ? menu.close() : menu.openUnder(button, footer.commands.menu(Commands.AboutWorkspace))

            ChoiceMenu { id: menu }
        }
    }
}
