import QtQuick
import Tavlo.Ui

/// The backdrop of the first run: three soft lights that wander, 24 steps a second.
Item {
    id: aurora

    readonly property int stepsPerRound: 432
    // Ten rounds, after which the paths of all three lights close and nothing jumps.
    property int step: 130
    readonly property real angle: 2 * Math.PI * step / stepsPerRound

    UiActivity { id: activity }
    Timer {
        interval: 18000 / aurora.stepsPerRound
        running: !Perf.reduced && activity.active
        repeat: true
        onTriggered: aurora.step = (aurora.step + 1) % (10 * aurora.stepsPerRound)
    }

    Shade { anchors.fill: parent; colors: [C.bg2, C.bg] }

    Light {
        place: Qt.point(0.6 * Math.sin(aurora.angle), 0.15 * Math.cos(aurora.angle) - 0.7)
        color: C.alpha("#3E7BFF", 0.22)
        width: 460
    }
    Light {
        place: Qt.point(0.2 * Math.cos(0.8 * aurora.angle) - 0.7, 0.5 * Math.sin(1.1 * aurora.angle))
        color: C.alpha("#9B4DFF", 0.2)
        width: 520
    }
    Light {
        place: Qt.point(0.15 * Math.sin(1.3 * aurora.angle) + 0.7, 0.8 - 0.1 * Math.cos(aurora.angle))
        color: C.alpha("#49C6F5", 0.12)
        width: 400
    }

    component Light: Shade {
        /// From -1 to 1 across the backdrop.
        required property point place
        required property color color

        x: (parent.width * (place.x + 1) - width) / 2
        y: (parent.height * (place.y + 1) - height) / 2
        height: width
        from: Qt.point(0.5, 0.5)
        reach: 0.5
        colors: [color, "transparent"]
    }
}
