pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The player in a few shapes.
Item {
    id: mock

    MockTile { anchors.fill: parent; pair: 5; radius: 8 }
    Shade { anchors.fill: parent; radius: 8; colors: ["transparent", C.alpha("black", 0.8)]; stops: [0.45, 1] }
    Icon { anchors.centerIn: parent; name: "pause-fill"; size: 46; color: "white" }

    Rectangle {
        anchors { top: parent.top; right: parent.right; margins: 12 }
        width: nextEpisode.width + 20
        height: 26
        radius: 13
        color: C.alpha("black", 0.55)

        Row {
            id: nextEpisode
            anchors.centerIn: parent
            spacing: 6

            Icon { name: "skip_next-fill"; size: 16; color: "white" }
            MockBar { anchors.verticalCenter: parent.verticalCenter; width: 0.14 * mock.width; strength: 0.7 }
        }
    }

    MockBar { x: 12; y: track.y - 19; width: 0.3 * mock.width; height: 9; strength: 0.7 }
    ProgressBar {
        id: track
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 12 }
        color: C.alpha("white", 0.2)
        value: 0.42

        Repeater {
            model: [0.18, 0.55, 0.86]

            Rectangle {
                required property real modelData

                x: modelData * track.width
                width: 2
                height: 4
            }
        }
    }
}
