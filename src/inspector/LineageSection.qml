import QtQuick
import QtQuick.Layouts
import Pelora.Ui
import Pelora.Inspector

// What the item was made from, and what was made from it.
InspectorSection {
    id: section

    required property Inspector inspector
    readonly property LineageLinksViewModel links: inspector.links

    title: "Lineage"

    component Heading: PeloraText {
        Layout.fillWidth: true
        visible: text
        font.family: PeloraTheme.caption.family
        font.pixelSize: 10
        font.weight: Font.DemiBold
        color: PeloraTheme.secondary
    }

    Heading { text: section.links.parentsTitle }
    PeloraText {
        Layout.fillWidth: true
        visible: text
        text: section.links.alone
        wrapMode: Text.Wrap
        color: PeloraTheme.secondary
    }
    LinkedItemList {
        inspector: section.inspector
        model: section.expanded ? section.links.parents : null
    }
    Heading {
        Layout.topMargin: section.links.parentsTitle ? 4 : 0
        text: section.links.childrenTitle
    }
    LinkedItemList {
        inspector: section.inspector
        model: section.expanded ? section.links.children : null
    }
    PlainButton {
        Layout.topMargin: 4
        visible: !section.links.alone
        symbol: "point.3.connected.trianglepath.dotted"
        text: "Explore Lineage"
        tip: "Open the whole family tree of this item"
        color: PeloraTheme.rose
        onClicked: section.inspector.showLineage()
    }
}
