pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ambience

/// Confetti falls through it, once. Leave it out with reduced effects.
Item {
    id: burst

    readonly property var colors: ["#F472B6", "#38BDF8", "#FBBF24", "#34D399", "#A78BFA", "#FB7185"]
    property real time

    clip: true
    visible: time < 1
    opacity: 0.9 * Math.min(1, (1 - time) / 0.25)

    NumberAnimation on time { from: 0; to: 1; duration: 2500 }

    Repeater {
        model: Decor.scatter(7, 40)

        Rectangle {
            required property int index
            required property var modelData

            x: (modelData[0] + (modelData[1] - 0.5) * 0.25 * burst.time) * burst.width - width / 2
            y: ((0.6 + 0.8 * modelData[2]) * burst.time * 1.3 - 0.1) * burst.height - height / 2
            width: 5 + 7 * modelData[3]
            height: 0.55 * width
            radius: 2
            rotation: 6 * modelData[4] * burst.time * 360
            color: burst.colors[index % burst.colors.length]
        }
    }
}
