import QtQuick
import Tavlo.Ui

/// Tilts its children towards the mouse or the finger, and lights them there.
Item {
    id: tilt

    readonly property bool active: (mouse.hovered && FocusNav.pointerLeads) || touch.active

    HoverHandler { id: mouse; enabled: !Perf.reduced }
    PointHandler { id: touch; enabled: !Perf.reduced; acceptedDevices: PointerDevice.TouchScreen }

    // Every poster has one of these: only those that a pointer has met pay for the rest.
    onActiveChanged: effect.active = true

    Loader {
        id: effect

        z: 1
        active: false
        sourceComponent: Shade {
            id: light

            property bool begun: false
            readonly property bool touched: touch.active && Math.hypot(
                touch.point.position.x - touch.point.pressPosition.x,
                touch.point.position.y - touch.point.pressPosition.y) <= 12
            readonly property bool aims: begun && !Perf.reduced && (touch.active ? touched : tilt.active)
            readonly property point at: touched ? touch.point.position : mouse.point.position
            property real aimX: aims ? aim(at.x, width) : 0
            property real aimY: aims ? aim(at.y, height) : 0

            function aim(place: real, length: real): real {
                return Math.max(-1, Math.min(1, place / length * 2 - 1))
            }

            function perspective(): matrix4x4 {
                const degrees = 2.9 // at the edge
                const matrix = Qt.matrix4x4()
                matrix.translate(Qt.vector3d(width / 2, height / 2, 0))
                const turned = Qt.matrix4x4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0.0012, 1)
                turned.rotate(-aimY * degrees, Qt.vector3d(1, 0, 0))
                turned.rotate(aimX * degrees, Qt.vector3d(0, 1, 0))
                turned.translate(Qt.vector3d(-width / 2, -height / 2, 0))
                turned.m33 = 1 // keeps it invertible, for the mouse
                return matrix.times(turned)
            }

            width: tilt.width
            height: tilt.height
            visible: aims
            colors: [C.alpha("white", 0.16), C.alpha("white", 0)]
            from: Qt.point((aimX + 1) / 2, (aimY + 1) / 2)
            reach: 1.1
            Component.onCompleted: {
                tilt.transform = [turn]
                begun = true
            }

            Behavior on aimX { NumberAnimation { duration: light.aims ? 60 : 220; easing.type: Easing.OutQuad } }
            Behavior on aimY { NumberAnimation { duration: light.aims ? 60 : 220; easing.type: Easing.OutQuad } }

            Matrix4x4 { id: turn; matrix: light.aimX || light.aimY ? light.perspective() : Qt.matrix4x4() }
        }
    }
}
