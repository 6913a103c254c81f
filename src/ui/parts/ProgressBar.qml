import QtQuick
import Tavlo.Ui

/// A thin bar that shows how far something is. Its own `color` is that of the track.
Rectangle {
    id: bar

    /// From 0 to 1.
    property real value: 0
    property color fill: C.accent

    implicitWidth: 160
    implicitHeight: 4
    radius: height / 2
    color: C.ink(0.14)

    Rectangle {
        visible: bar.value > 0
        width: Math.max(height, bar.width * Math.min(bar.value, 1))
        height: bar.height
        radius: bar.radius
        color: bar.fill
    }
}
