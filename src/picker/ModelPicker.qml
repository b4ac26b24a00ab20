pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Picker

// The panel in which the user chooses a model, or several to compare.
ColumnLayout {
    id: panel

    required property ModelPickerViewModel view

    signal browse

    function takeKeyboard(reason) {
        list.takeKeyboard(reason);
    }
    function openMenu(row) {
        const choices = view.menu(row.row.id);
        if (choices.length)
            menu.openAt(row, 24, 24, choices);
    }

    spacing: 10

    component Line: Rectangle {
        Layout.fillWidth: true
        implicitHeight: 1
        color: PeloraTheme.border
    }

    ColumnLayout {
        visible: panel.view.payers.length
        spacing: 5

        MenuHeading {
            leftPadding: 0
            topPadding: 0
            title: "Pay with"
        }
        SegmentedPicker {
            title: "Pay with"
            choices: panel.view.payers
            selection: panel.view.payer
            onChosen: value => panel.view.payer = value
        }
        PeloraText {
            Layout.fillWidth: true
            text: panel.view.payerNote
            wrapMode: Text.Wrap
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
    }
    PeloraCheckbox {
        text: "Compare multiple models"
        tip: "Run one prompt through several models of the same kind and judge the results side by side"
        checked: panel.view.comparing
        onToggled: panel.view.comparing = checked
    }
    Line { }
    SegmentedPicker {
        title: "Kind"
        choices: panel.view.categories
        selection: panel.view.category
        onChosen: value => {
            panel.view.category = value;
            list.showChosen();
        }
    }
    PickerList {
        id: list

        Layout.fillWidth: true
        Layout.fillHeight: true
        Layout.preferredHeight: 340
        title: "Models"
        chosen: panel.view.firstChosen
        model: panel.view.rows
        delegate: ModelPickerRow {
            id: entry

            several: panel.view.comparing
            onClicked: panel.view.choose(row.id)
            onRemoveAsked: panel.view.remove(row.id)
            onMenuAsked: panel.openMenu(entry)
        }

        ChoiceMenu { id: menu }
        MenuKeys {
            target: list
            onActivated: panel.openMenu(list.currentItem)
        }
    }
    Line { }
    RowLayout {
        spacing: 10

        PeloraText {
            Layout.fillWidth: true
            text: panel.view.summary
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            color: PeloraTheme.secondary
            Tip.text: truncated ? text : ""
        }
        PeloraButton {
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small
            text: "More Models…"
            onClicked: panel.browse()
        }
    }
}
