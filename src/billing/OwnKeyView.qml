pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Shell
import Pelora.Billing

// The settings for the user's own key, and for who pays.
SettingsPage {
    id: pane

    required property OwnKeyViewModel view
    readonly property bool showing: Window.visibility !== Window.Hidden

    component Paragraph: PeloraText {
        width: parent.width
        wrapMode: Text.Wrap
        lineHeight: 1.15
        color: PeloraTheme.secondary
    }

    onShowingChanged: {
        if (showing)
            view.load();
    }

    PeloraText {
        text: "Your own fal.ai key"
        font.pixelSize: PeloraTheme.title2.pixelSize
        font.weight: Font.DemiBold
    }
    Paragraph { text: pane.view.introduction }
    AccentIconLabelStyle {
        symbol: pane.view.saved ? "checkmark.circle.fill" : "circle"
        text: pane.view.status
        font: PeloraTheme.body
        color: pane.view.saved ? PeloraTheme.funds : PeloraTheme.secondary
        symbolColor: color
    }
    PeloraField {
        width: parent.width
        echoMode: TextInput.Password
        inputMethodHints: Qt.ImhSensitiveData | Qt.ImhNoPredictiveText
        placeholderText: pane.view.placeholder
        text: pane.view.key
        onTextChanged: pane.view.key = text
    }
    RowLayout {
        width: parent.width
        spacing: 8

        PlainButton {
            text: "Get a fal.ai key ↗"
            color: PeloraTheme.rose
            Accessible.role: Accessible.Link
            onClicked: Qt.openUrlExternally(pane.view.keyPage)
        }
        Item { Layout.fillWidth: true }
        PeloraButton {
            visible: pane.view.saved
            enabled: !pane.view.busy
            text: "Remove Key"
            destructive: true
            onClicked: pane.view.save("")
        }
        PeloraButton {
            enabled: pane.view.canSave
            text: "Save Key"
            prominent: true
            onClicked: pane.view.save(pane.view.key)
        }
    }
    Paragraph {
        visible: text
        text: pane.view.message
        Accessible.role: Accessible.Notification
    }
    Column {
        width: parent.width
        visible: pane.view.choosing
        spacing: 10

        Rectangle {
            width: parent.width
            height: 1
            color: PeloraTheme.border
        }
        PeloraText {
            text: "Pay with"
            font: PeloraTheme.headline
        }
        SegmentedPicker {
            title: "Pay with"
            choices: pane.view.payers
            selection: pane.view.payer
            onChosen: value => pane.view.payer = value
        }
        Paragraph { text: pane.view.explanation }
    }
}
