pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ui

/// A ring and then a check mark draw themselves, once.
Item {
    id: mark

    property real size: 34
    readonly property real time: Perf.reduced ? 1 : elapsed
    property real elapsed
    readonly property real drawn: eased((time - 0.45) / 0.55)

    function eased(share: real): real {
        return 1 - Math.pow(1 - Math.max(0, Math.min(share, 1)), 2)
    }

    width: size
    height: size

    NumberAnimation on elapsed { from: 0; to: 1; duration: 520; running: !Perf.reduced }

    Arc {
        anchors.centerIn: parent
        width: 0.97 * mark.size
        height: width
        thickness: 0.09 * mark.size
        color: C.alpha(C.accent3, 0.9)
        value: mark.eased(mark.time / 0.55)
    }

    Repeater {
        // Where each stroke starts and goes, in shares of the size, and its part of the time.
        model: [{ x: 0.30, y: 0.52, across: 0.14, down: 0.14, start: 0, span: 0.42 },
                { x: 0.44, y: 0.66, across: 0.28, down: -0.30, start: 0.42, span: 0.58 }]

        Rectangle {
            id: stroke

            required property var modelData
            readonly property real share: Math.min((mark.drawn - modelData.start) / modelData.span, 1)

            x: modelData.x * mark.size - radius
            y: modelData.y * mark.size - radius
            width: height + Math.hypot(modelData.across, modelData.down) * mark.size * share
            height: 0.09 * mark.size
            radius: height / 2
            color: C.accent3
            visible: share > 0
            transform: Rotation {
                origin.x: stroke.radius
                origin.y: stroke.radius
                angle: Math.atan2(stroke.modelData.down, stroke.modelData.across) * 180 / Math.PI
            }
        }
    }
}
