pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Pelora.Ui
import Pelora.Picker

// "Browse Models": the provider's list, from which the user adds models to their own.
Sheet {
    id: sheet

    required property ModelBrowserViewModel view

    implicitWidth: 620
    implicitHeight: 520
    padding: 18
    visible: view.open
    onOpened: search.forceActiveFocus(Qt.PopupFocusReason)
    onClosed: view.open = false

    component Aside: PeloraText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }

    contentItem: ColumnLayout {
        spacing: 12
        Accessible.role: Accessible.Dialog
        Accessible.name: "Models"

        RowLayout {
            spacing: 12

            ColumnLayout {
                spacing: 3

                PeloraText {
                    text: "Models"
                    font: PeloraTheme.headline
                    Accessible.role: Accessible.Heading
                }
                Aside { text: sheet.view.introduction }
            }
            PeloraButton {
                text: "Done"
                prominent: true
                shortcut: "Return"
                onClicked: sheet.view.open = false
            }
        }
        RowLayout {
            spacing: 10

            SegmentedPicker {
                title: "Category"
                choices: sheet.view.categories
                selection: sheet.view.category
                onChosen: value => sheet.view.category = value
            }
            PeloraField {
                id: search

                Layout.fillWidth: true
                text: sheet.view.query
                placeholderText: "Search models"
                onTextEdited: sheet.view.query = text
            }
        }
        SelectableText {
            Layout.fillWidth: true
            visible: text
            text: sheet.view.message
            color: PeloraTheme.warning
            Accessible.role: Accessible.Notification
        }
        ListView {
            id: list

            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            model: sheet.view.rows
            delegate: ModelBrowserRow {
                width: list.width - 12
                view: sheet.view
            }
            T.ScrollBar.vertical: PeloraScrollBar { }

            TabScroller { view: list }
            Spinner {
                anchors.centerIn: parent
                visible: sheet.view.loading && !list.count
            }
        }
        Aside {
            text: "The list and each model's settings come from the model provider's public catalog. "
                + "Some models need inputs Pelora cannot supply yet and cannot be added."
            font: PeloraTheme.subheadline
        }
    }
}
