pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Storyboards

// What a film is made from: its script, its settings, the orders for what it lacks, and its shots.
Item {
    id: panel

    required property StoryboardPanelViewModel view

    component Setting: RowLayout {
        id: setting

        property string title
        property string value
        property string missing
        property alias choices: button.choices

        signal opening

        width: parent.width
        visible: value || missing

        PeloraText {
            Layout.fillWidth: !setting.missing || setting.value
            text: setting.title
        }
        DropdownButton {
            id: button

            Layout.maximumWidth: 290
            visible: setting.value
            text: setting.value
            Accessible.name: setting.title + ", " + text
            onOpening: setting.opening()
        }
        PeloraText {
            Layout.fillWidth: true
            visible: !setting.value
            text: setting.missing
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignRight
            font: PeloraTheme.subheadline
            color: PeloraTheme.warning
        }
    }
    component OrderButton: Column {
        id: face

        property storyOrder order
        property bool prominent: false

        signal placed

        width: (parent.width - 8) / 2
        spacing: 4

        PayingButton {
            width: parent.width
            text: face.order.title
            prominent: face.prominent
            enabled: face.order.ready
            onClicked: face.placed()
        }
        CreditText {
            width: parent.width
            visible: face.order.ready && plain
            plain: face.order.cost
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
    }

    PeloraText {
        width: parent.width
        visible: !panel.view.readable
        text: "This storyboard’s plan can’t be read. Its clips can still be played and produced."
        wrapMode: Text.Wrap
        font: PeloraTheme.callout
        color: PeloraTheme.secondary
    }
    UprightFlickable {
        id: scroller

        property bool adding: false // a shot, at the end, which stays in sight until the keyboard leaves it

        anchors.fill: parent
        anchors.margins: -4 // for what shines around the buttons
        anchors.rightMargin: 0
        visible: panel.view.readable
        contentHeight: column.height + 8
        onContentHeightChanged: {
            if (adding)
                contentY = Math.max(0, contentHeight - height);
        }

        Column {
            id: column

            x: 4
            y: 4
            width: scroller.width - 18 // beside the scroll bar
            spacing: 12
            PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

            Fold {
                width: parent.width
                title: "Script"

                StoryField {
                    Layout.fillWidth: true
                    maxHeight: 160
                    fontSize: 12
                    text: panel.view.script
                    placeholderText: "What happens in the film? Type @ to use a saved reference."
                    mentions: panel.view.mentions
                    onTextChanged: panel.view.script = text
                    onKeyboardLeft: panel.view.leaveText()
                }
                PeloraField {
                    Layout.fillWidth: true
                    text: panel.view.style
                    placeholderText: "Look"
                    onTextEdited: panel.view.style = text
                    onActiveFocusChanged: {
                        if (!activeFocus && !MenuWatch.open)
                            panel.view.leaveText();
                    }
                }
                RowLayout {
                    PayingButton {
                        text: panel.view.planning ? "Planning…" : "Plan Again"
                        tip: panel.view.planTip
                        enabled: panel.view.plannable
                        onClicked: panel.view.planAgain()
                    }
                    Spinner { visible: panel.view.planning }
                }
            }
            Column {
                width: parent.width
                spacing: 6

                Setting {
                    title: "Shape"
                    value: panel.view.shape
                    onOpening: choices = panel.view.shapes()
                }
                Setting {
                    title: "Still model"
                    value: panel.view.stillModel
                    missing: "No model for this is available. Add one from the model picker in the composer."
                    onOpening: choices = panel.view.stillModels()
                }
                Setting {
                    title: "Clip model"
                    value: panel.view.clipModel
                    missing: "No model for this is available. Add one from the model picker in the composer."
                    onOpening: choices = panel.view.clipModels()
                }
                Setting {
                    title: "Length"
                    value: panel.view.length
                    onOpening: choices = panel.view.lengths()
                }
            }
            Row {
                width: parent.width
                spacing: 8
                PeloraButtonStyle.controlSize: PeloraButtonStyle.Regular

                OrderButton {
                    order: panel.view.stills
                    prominent: order.ready
                    onPlaced: panel.view.drawStills()
                }
                OrderButton {
                    order: panel.view.clips
                    prominent: !panel.view.stills.ready
                    onPlaced: panel.view.animateShots()
                }
            }
            SelectableText {
                width: parent.width
                visible: text
                text: panel.view.problem
                color: PeloraTheme.warning
                Accessible.role: Accessible.Notification
            }
            Column {
                width: parent.width
                spacing: 8

                Repeater {
                    id: rows

                    model: panel.view.shots.rows

                    ShotRowView {
                        width: parent.width
                        view: panel.view.shots
                        mentions: panel.view.mentions
                        menu: shotMenu
                        onTextLeft: {
                            scroller.adding = false;
                            panel.view.leaveText();
                        }
                    }
                }
            }
            PeloraButton {
                symbol: "plus"
                text: "Add Shot"
                onClicked: {
                    if (!panel.view.addShot())
                        return;
                    (rows.itemAt(rows.count - 1) as ShotRowView).takeKeyboard();
                    scroller.adding = true;
                }
            }
        }
    }
    ChoiceMenu { id: shotMenu }
    Connections {
        target: panel.view
        function onActed() { scroller.adding = false; }
    }
}
