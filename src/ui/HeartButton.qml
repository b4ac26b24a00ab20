import QtQuick
import Pelora.Ui

// Makes an item a favorite, or no longer.
SymbolButton {
    property bool favorite: false

    symbol: favorite ? "heart.fill" : "heart"
    symbolColor: favorite ? PeloraTheme.rose : PeloraTheme.secondary
    tip: "Favorite"
    Accessible.description: favorite ? "On" : "Off"
}
