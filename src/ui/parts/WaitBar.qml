import QtQuick
import Tavlo.Ui

/// A thin bar for a wait: it shows its `value`, or runs to and fro while that is negative.
ProgressBar {
    id: bar

    implicitHeight: 3
    color: C.alpha("white", 0.24)

    Rectangle {
        property real share

        x: share * (bar.width - width)
        width: bar.width * 0.3
        height: bar.height
        visible: bar.value < 0
        radius: bar.radius
        color: bar.fill

        SequentialAnimation on share {
            running: bar.value < 0 && bar.visible && !Perf.reduced
            loops: Animation.Infinite
            NumberAnimation { to: 1; duration: 900; easing.type: Easing.InOutSine }
            NumberAnimation { to: 0; duration: 900; easing.type: Easing.InOutSine }
        }
    }
}
