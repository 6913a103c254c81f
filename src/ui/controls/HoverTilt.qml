import QtQuick
import Tavlo.Ui

/// Tilts its children towards the mouse or the finger, and lights them there.
Item {
    id: tilt

    /// Radians at the edge.
    property real factor: 0.05

    readonly property bool _touched: touch.active && Math.hypot(
        touch.point.position.x - touch.point.pressPosition.x,
        touch.point.position.y - touch.point.pressPosition.y) <= 12
    readonly property bool active: !Perf.reduced && ((mouse.hovered && FocusNav.pointerLeads) || _touched)
    readonly property point _at: _touched ? touch.point.position : mouse.point.position
    property real _aimX: active ? _aim(_at.x, width) : 0
    property real _aimY: active ? _aim(_at.y, height) : 0

    function _aim(at: real, length: real): real {
        return Math.max(-1, Math.min(1, at / length * 2 - 1))
    }

    function _perspective(aimX: real, aimY: real): matrix4x4 {
        const degrees = factor * 180 / Math.PI
        const matrix = Qt.matrix4x4()
        matrix.translate(Qt.vector3d(width / 2, height / 2, 0))
        const turned = Qt.matrix4x4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0.0012, 1)
        turned.rotate(-aimY * degrees, Qt.vector3d(1, 0, 0))
        turned.rotate(aimX * degrees, Qt.vector3d(0, 1, 0))
        turned.translate(Qt.vector3d(-width / 2, -height / 2, 0))
        turned.m33 = 1 // keeps it invertible, for the mouse
        return matrix.times(turned)
    }

    transform: Matrix4x4 {
        matrix: tilt._aimX || tilt._aimY ? tilt._perspective(tilt._aimX, tilt._aimY) : Qt.matrix4x4()
    }

    Behavior on _aimX { NumberAnimation { duration: tilt.active ? 60 : 220; easing.type: Easing.OutQuad } }
    Behavior on _aimY { NumberAnimation { duration: tilt.active ? 60 : 220; easing.type: Easing.OutQuad } }

    HoverHandler { id: mouse; enabled: !Perf.reduced }
    PointHandler { id: touch; enabled: !Perf.reduced; acceptedDevices: PointerDevice.TouchScreen }

    Loader {
        anchors.fill: parent
        z: 1
        active: tilt.active
        sourceComponent: Shade {
            colors: [C.alpha("white", 0.16), C.alpha("white", 0)]
            from: Qt.point((tilt._aimX + 1) / 2, (tilt._aimY + 1) / 2)
            reach: 1.1
        }
    }
}
