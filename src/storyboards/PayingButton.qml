import Pelora.Ui

// Orders something for a film, whenever there is something to order.
PeloraButton {
    // Or the keyboard would come back to it, perhaps out of sight, and the next key would pay once more.
    onEnabledChanged: {
        if (!enabled)
            focus = false;
    }
}
