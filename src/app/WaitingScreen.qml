import Tavlo.Ui

/// Stands for the moment in which a gate is being decided.
Page {
    color: "#070C18"
    transition: Page.Cut
}
