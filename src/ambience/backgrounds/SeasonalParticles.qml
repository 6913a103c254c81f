pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// Snow, leaves or pumpkins fall through it in their season, if the household wants them.
UiActivity {
    id: air

    /// In rounds of 14 s. It starts again only after hours, since every flake jumps then.
    property real time

    visible: Decor.particle !== ""
    clip: true

    NumberAnimation on time {
        from: 0
        to: 2000
        duration: 2000 * 14000
        loops: Animation.Infinite
        running: Decor.particle !== ""
        paused: running && !air.active
    }

    Repeater {
        model: Decor.particle !== "" ? Decor.scatter(3, 18) : []

        TText {
            required property var modelData
            readonly property real fallen: ((0.35 + 0.5 * modelData[2]) * air.time + modelData[4]) % 1

            x: (modelData[0] + (modelData[1] - 0.5) * 0.08 * Math.sin(4 * Math.PI * fallen)) * air.width
            y: fallen * (air.height + 40) - 20
            text: Decor.particle
            font.pixelSize: 10 + 10 * modelData[3]
            color: "white"
            opacity: 0.5
        }
    }
}
