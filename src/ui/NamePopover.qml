import QtQuick
import QtQuick.Layouts
import Pelora.Ui

// Asks for another name:  onClicked: naming.ask(view.title)
Popover {
    id: naming

    property bool needsText: false // `Save` waits for a name

    signal saved(string name) // whoever takes the name closes the popover

    function ask(name) {
        field.text = name;
        open();
        field.forceActiveFocus(Qt.PopupFocusReason); // at once, since some type while it still fades in
        field.selectAll();
    }

    implicitWidth: 320
    padding: 14

    ColumnLayout {
        spacing: 10

        PeloraText {
            text: naming.title
            font: PeloraTheme.headline
            Accessible.role: Accessible.Heading
        }
        PeloraField {
            id: field

            Layout.fillWidth: true
            placeholderText: "Name"
            onAccepted: naming.saved(field.text)
        }
        RowLayout {
            Layout.alignment: Qt.AlignRight
            spacing: 8

            PeloraButton {
                text: "Cancel"
                onClicked: naming.close()
            }
            PeloraButton {
                text: "Save"
                enabled: !naming.needsText || /\S/.test(field.text)
                onClicked: naming.saved(field.text)
            }
        }
    }
}
