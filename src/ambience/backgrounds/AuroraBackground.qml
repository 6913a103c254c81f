pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// Three soft lights that drift behind a screen without artwork.
UiActivity {
    id: aurora

    readonly property var lights: sky.lights

    // With reduced effects they stand still, and are drawn once into a small picture.
    layer.enabled: Perf.reduced && width > 0 && height > 0
    layer.textureSize: "192x108"
    layer.smooth: true

    AuroraLights { id: sky; seen: aurora.active }

    Repeater {
        model: 3

        Shade {
            required property int index
            readonly property var light: aurora.lights[index]

            x: light.x * aurora.width - width / 2
            y: light.y * aurora.height - width / 2
            width: 2 * light.radius * aurora.width
            height: width
            from: Qt.point(0.5, 0.5)
            reach: 0.5
            colors: [light.color, "transparent"]
        }
    }
}
