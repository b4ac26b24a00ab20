import Pelora.Ui

// The mark of the application.
RoseShape {
    color: PeloraTheme.rose
}
