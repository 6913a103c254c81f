import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// A round button of the controls. The focus is a white disc.
TFocus {
    id: button

    required property PlayerSession session
    property string icon
    property bool primary: false
    /// What the button switches is on.
    property bool lit: false

    y: (58 - height) / 2
    width: primary ? 58 : 46
    height: width
    radius: width / 2
    ownLook: true
    focusScale: 1.1

    onTapped: session.controls.wake()

    Glow {
        anchors.fill: parent
        visible: button.highlighted
        radius: button.radius
        color: C.alpha("black", 0.35)
    }
    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button.highlighted ? "white" : C.alpha("white", button.primary ? 0.2 : 0.09)
        border.width: 1.5
        border.color: button.highlighted ? "white" : button.lit ? C.accent : C.alpha("white", 0.22)
    }
    Icon {
        anchors.centerIn: parent
        name: button.icon
        size: button.primary ? 30 : 22
        color: !button.highlighted ? (button.lit ? C.accent : C.alpha("white", 0.92))
             : button.lit ? Qt.darker(C.accent, 1.4) : "#10141C"
    }
}
