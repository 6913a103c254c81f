import QtQuick
import Tavlo.Ui

/// A button of the channel toolbar.
TButton {
    property string caption
    /// There is room for the pictogram only.
    property bool narrow: false
    /// What it stands for is switched on.
    property bool lit: false

    height: parent.height
    label: caption
    text: narrow ? "" : caption
    tooltip: narrow ? caption : ""
    textSize: 17
    horizontalPadding: narrow ? 14 : 18
    color: lit ? C.accent : "transparent"
    focusScale: 1.05
    ownLook: false
}
