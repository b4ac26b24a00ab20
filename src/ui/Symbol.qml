import Pelora.Ui

// A symbol, by its `name` in the table of symbols.cpp. Assistive technology reads the control in which it stands.
SymbolShape {
    color: PeloraTheme.text
}
