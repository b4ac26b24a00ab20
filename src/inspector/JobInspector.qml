import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Preview
import Pelora.Inspector

// A job: what was asked for, how it stands, and what the user can do now.
InspectorPage {
    id: page

    required property Inspector inspector
    readonly property JobInspectorViewModel view: inspector.job

    kind: view.state

    JobPreview { width: page.room; view: page.view }
    JobStatus { width: page.room; view: page.view }
    RowLayout {
        visible: page.view.accountTitle
        spacing: 8
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        PeloraButton {
            symbol: "c.circle"
            text: page.view.accountTitle
            prominent: true
            onClicked: page.view.openAccount()
        }
        PeloraButton {
            visible: page.view.ownKeyWaits
            text: "Pay with My fal.ai Key"
            tip: "Switch the payment method, then use Edit and Retry"
            onClicked: page.view.payWithOwnKey()
        }
    }
    JobActions { width: page.room; view: page.view }
    InspectorSection {
        width: page.room
        visible: page.view.prompt
        title: "Prompt"

        SelectableText {
            Layout.fillWidth: true
            text: page.view.prompt
            font: PeloraTheme.subheadline
            wrapMode: TextEdit.WrapAtWordBoundaryOrAnywhere
        }
        PlainButton {
            text: "Copy Prompt"
            color: PeloraTheme.rose
            onClicked: page.view.copyPrompt()
        }
    }
    InspectorSection {
        width: page.room
        visible: page.view.references.length > 0
        title: `References · ${page.view.references.length}`

        SidewaysFlickable {
            Layout.fillWidth: true
            implicitHeight: 54
            contentWidth: pictures.width

            Row {
                id: pictures

                spacing: 6

                Repeater {
                    model: page.view.references

                    AssetThumbnail {
                        required property linkedItem modelData

                        width: 54
                        height: 54
                        url: modelData.thumbnail
                        type: modelData.type
                        topRadius: 4
                        bottomRadius: 4
                        Tip.text: modelData.name
                    }
                }
            }
        }
    }
    InspectorSection {
        width: page.room
        visible: page.view.modelName
        title: "Request"

        Repeater {
            model: page.view.facts

            DetailRow { }
        }
    }
}
