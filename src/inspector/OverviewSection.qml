import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// The item's name, status, rating, facts and notes.
InspectorSection {
    id: section

    required property Inspector inspector
    readonly property OverviewViewModel view: inspector.overview

    title: "Overview"

    EditableField {
        id: name

        Layout.fillWidth: true
        placeholderText: "Name"
        text: section.view.name
        font.family: PeloraTheme.body.family
        font.pixelSize: 12
        font.weight: Font.Medium
        Tip.text: "Click to rename. Press Return or click away to keep the new name."
        onTextEdited: section.view.name = text
        onEnded: section.view.commitName()
        Keys.onEscapePressed: {
            section.view.forgetName();
            focus = false;
        }
    }
    RowLayout {
        spacing: 7
        PeloraButtonStyle.controlSize: PeloraButtonStyle.Small

        PeloraText {
            Layout.preferredWidth: 66
            text: "Status"
            font: PeloraTheme.subheadline
            color: PeloraTheme.secondary
        }
        DropdownButton {
            text: section.view.status
            Accessible.name: "Status, " + text
            onOpening: choices = section.view.statuses()
        }
    }
    RowLayout {
        HeartButton {
            Layout.leftMargin: -7
            favorite: section.view.favorite
            onClicked: section.view.toggleFavorite()
        }
        Item { Layout.fillWidth: true }
        RatingControl {
            rating: section.view.rating
            onRated: stars => section.view.rate(stars)
        }
    }
    Repeater {
        model: section.view.facts

        DetailRow { }
    }
    PeloraTextArea {
        id: notes

        readonly property string stored: section.view.notes
        property bool loading: false
        readonly property real lineHeight: area.contentHeight / area.lineCount

        Layout.fillWidth: true
        implicitHeight: lineHeight * Math.min(area.lineCount, 4) + 10
        placeholderText: "Add a note…"
        font: PeloraTheme.callout
        Tip.text: "Notes are kept with this item and are never sent to a model"
        // The field may change how blanks and line ends are written, which is no edit of the user's.
        onStoredChanged: {
            loading = true;
            text = stored;
            loading = false;
        }
        onTextChanged: {
            if (!loading)
                section.view.notes = text;
        }
    }
}
