import QtQuick
import Tavlo.Ui

/// The button of the first run: without colour, and the brightest thing there when it is focused.
TFocus {
    id: button

    property string text
    property bool primary: false
    property real verticalPadding: 14

    label: text
    radius: 12
    ownLook: true
    implicitWidth: words.implicitWidth + 48
    implicitHeight: words.implicitHeight + 2 * verticalPadding
    // A wide one grows by as many pixels as a narrow one.
    focusScale: 1 + Math.min(0.03, 12 / width)

    Glow {
        anchors.fill: parent
        visible: button.highlighted
        radius: button.radius
        blur: 16
        color: C.ink(0.14)
    }
    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: C.ink(button.highlighted ? (button.primary ? 0.24 : 0.16) : (button.primary ? 0.1 : 0))
        border.width: button.highlighted ? 2 : 1
        border.color: C.ink(button.highlighted ? 1 : button.primary ? 0.55 : 0.32)

        Behavior on color { ColorAnimation { duration: Perf.anim(120) } }
        Behavior on border.color { ColorAnimation { duration: Perf.anim(120) } }
    }
    TText {
        id: words
        anchors.centerIn: parent
        text: button.text
        weight: 800
    }
}
