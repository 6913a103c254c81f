import QtQuick
import Tavlo.Ui

/// A turning ring: something takes an unknown time.
Item {
    id: spinner

    property real size: 36
    property alias color: ring.color
    property alias thickness: ring.thickness

    implicitWidth: size
    implicitHeight: size

    Arc {
        anchors.fill: parent
        color: C.alpha(ring.color, ring.color.a * 0.16)
        thickness: ring.thickness
    }

    Arc {
        id: ring

        anchors.fill: parent
        color: C.accent
        thickness: Math.max(2, spinner.size / 12)
        value: 0.3

        RotationAnimation on rotation {
            running: spinner.visible
            loops: Animation.Infinite
            from: 0
            to: 360
            duration: 1000
        }
    }
}
