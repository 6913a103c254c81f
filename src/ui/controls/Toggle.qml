import QtQuick
import Tavlo.Ui

/// The picture of a switch. The tile that it lies in is what gets pressed.
Rectangle {
    id: toggle

    property bool checked: false

    implicitWidth: 40
    implicitHeight: 22
    radius: height / 2
    color: checked ? C.accent : C.ink(0.16)

    Behavior on color { ColorAnimation { duration: Perf.anim(120) } }

    Rectangle {
        x: toggle.checked ? 21 : 3
        y: 3
        width: 16
        height: 16
        radius: 8
        color: toggle.checked ? "white" : C.muted

        Behavior on x { NumberAnimation { duration: Perf.anim(120); easing.type: Easing.OutQuad } }
    }
}
