import QtQuick

// What an `ActionPopover` shows.
Item {
    required property string title
}
