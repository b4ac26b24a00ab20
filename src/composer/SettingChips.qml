import QtQuick
import Pelora.Composer

Item {
    required property Composer composer
    required property bool compact
}
