import QtQuick
import Pelora.Inspector

// A job: what was asked for, how it stands, and what the user can do now.
Item {
    required property Inspector inspector
}
