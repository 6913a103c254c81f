import QtQuick
import Tavlo.Ui

/// An odd number of covers, held like cards in a hand; the first is in the middle and on top.
Item {
    id: fan

    property var covers: []
    /// Where in `covers` it begins.
    property int first
    property int count
    /// A little wider open.
    property bool spread: false
    readonly property real coverWidth: Math.round(Math.min(height / 1.5, width / 2.3))

    property real _step: coverWidth * (count > 3 ? 0.32 : 0.56) * (spread ? 1.1 : 1)

    Behavior on _step { enabled: !Perf.reduced; NumberAnimation { duration: 180 } }

    Repeater {
        model: fan.covers.length > 0 ? fan.count : 0

        NetImage {
            required property int index
            /// 0, -1, 1, -2, 2
            readonly property int side: Math.ceil(index / 2) * (index % 2 ? -1 : 1)

            x: (fan.width - width) / 2 + side * fan._step
            y: (fan.height - height) / 2 + Math.abs(side) * 6
            z: -Math.abs(side)
            width: fan.coverWidth
            height: width * 1.5
            scale: 1 - 0.13 * Math.abs(side)
            rotation: side * 5
            url: fan.covers[(fan.first + index) % fan.covers.length] ?? ""
            pictureWidth: 240
            radius: 10
            fallback: Rectangle { radius: 10; color: C.surface }

            Rectangle { anchors.fill: parent; radius: 10; color: "black"; opacity: 0.22 * Math.abs(parent.z) }
        }
    }
}
