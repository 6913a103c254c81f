import QtQuick
import Tavlo.Ui

/// A button of the channel toolbar.
TButton {
    id: button

    property string caption
    /// There is room for the pictogram only.
    property bool narrow: false
    /// What it stands for is switched on.
    property bool lit: false

    /// What it takes of the toolbar when it shows its caption, the gap beside it included.
    readonly property real fullWidth: visible ? measure.implicitWidth + Ui.px(21) + 54 : 0

    height: parent.height
    label: caption
    text: narrow ? "" : caption
    tooltip: narrow ? caption : ""
    textSize: 17
    horizontalPadding: narrow ? 14 : 18
    color: lit ? C.accent : "transparent"
    focusScale: 1.05
    ownLook: false

    TText { id: measure; visible: false; text: button.caption; size: button.textSize; weight: 700 }
}
