import Tavlo.Ui

/// A button on the line of the library's tabs.
TButton {
    height: Ui.px(40)
    textSize: 15
    horizontalPadding: 16
    ownLook: false
}
