pragma ComponentBehavior: Bound
import QtQuick
import Pelora.Ui
import Pelora.Preview

// A media file, whole and as large as its place: a picture, a clip in a player, or a sound on its stage. Each file gets a player
// of its own, which ends when the preview is hidden.
FocusScope {
    id: preview

    property string itemID // of the library, whose file may get another name while it plays; empty for any other file
    property string name // of the file, for those who hear it
    property url url
    property url thumbnail // seen until the picture or the first frame is there; a small preview shows it instead of a picture
    property string type // "image", "video" or "audio"
    property size pixels // of a picture; empty when it isn't known
    property bool large: false
    property bool autoplay: false
    property bool holdEnd: false // a clip stands on its last frame
    property string caption // these two are for a sound
    property string detail

    // Height at its lower edge that the controls of a clip take.
    readonly property real footing: large && type === "video" ? 62 : 0
    readonly property bool enlarged: picture.visible && picture.zoom > 1
    readonly property alias place: picture.place // where the picture lies

    // The properties of a new file arrive one by one, so its player is made only when all are there.
    property string played

    function renew() {
        played = "";
        Qt.callLater(begin); // qmllint disable
    }
    function begin() {
        played = visible ? type : "";
    }

    Accessible.role: Accessible.Graphic
    Accessible.name: name
    Accessible.ignored: type !== "image" // a clip or sound says it itself
    onItemIDChanged: renew()
    onUrlChanged: {
        if (!itemID)
            renew();
    }
    onTypeChanged: renew()
    onVisibleChanged: renew()
    Component.onCompleted: begin()

    PicturePreview {
        id: picture

        anchors.fill: parent
        visible: preview.type === "image"
        url: !preview.large && String(preview.thumbnail) ? preview.thumbnail : preview.url
        thumbnail: preview.thumbnail
        pixels: preview.pixels
    }
    // Has the keyboard for the picture. A clip or sound takes it by itself.
    Item {
        anchors.fill: parent
        visible: picture.visible
        focus: visible
        activeFocusOnTab: preview.large
        Accessible.role: Accessible.Graphic
        Accessible.name: preview.Accessible.name

        KeyboardFrame { anchors.margins: -4 }
    }
    Repeater {
        model: preview.played === "video" ? 1 : 0

        PlayerView {
            readonly property bool held: preview.holdEnd

            anchors.fill: parent
            focus: true
            name: preview.name
            large: preview.large
            bare: preview.autoplay
            poster: preview.thumbnail
            player: Player {
                url: preview.url
                ofItem: preview.itemID
            }
            onHeldChanged: {
                if (held)
                    player.hold();
            }
            Component.onCompleted: {
                if (held)
                    player.hold();
                else if (preview.autoplay)
                    player.play();
            }
        }
    }
    Repeater {
        model: preview.played === "audio" ? 1 : 0

        SoundStage {
            anchors.fill: parent
            focus: true
            Accessible.description: preview.name
            url: preview.url
            ofItem: preview.itemID
            large: preview.large
            autoplay: preview.autoplay
            caption: preview.caption
            detail: preview.detail
            transportID: preview.large ? preview.itemID : ""
        }
    }
    // Takes the keyboard on a click, and leaves the click to what lies below.
    MouseArea {
        anchors.fill: parent
        onPressed: mouse => {
            preview.forceActiveFocus(Qt.MouseFocusReason);
            mouse.accepted = false;
        }
    }
}
