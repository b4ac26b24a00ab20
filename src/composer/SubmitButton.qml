import QtQuick
import Pelora.Composer

Item {
    required property Composer composer
}
