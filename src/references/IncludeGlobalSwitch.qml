import Pelora.Ui
import Pelora.References

// Adds the global references to those of the project.
PeloraCheckbox {
    required property References view

    font: PeloraTheme.callout
    text: "Include global references"
    checked: view.includeGlobal
    onToggled: view.includeGlobal = checked
}
