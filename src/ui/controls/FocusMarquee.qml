import QtQuick
import Tavlo.Ui

/// One line that, while it is `active` and too long, runs slowly to show its end.
Item {
    id: marquee

    property alias text: words.text
    property alias size: words.size
    property alias weight: words.weight
    property alias color: words.color
    /// Of a text that fits.
    property alias horizontalAlignment: words.horizontalAlignment
    /// Its tile has the focus.
    property bool active: false

    readonly property real _distance: words.implicitWidth - width
    readonly property bool _jumps: Perf.reduced || PlatformHints.reducedMotion
    readonly property bool running: active && visible && _distance > 0.5
    property Animation _run: null // a list has many of these, and one that runs

    implicitWidth: words.implicitWidth
    implicitHeight: words.implicitHeight
    clip: running

    // Later, so that the run starts with the new distance.
    onRunningChanged: Qt.callLater(_restart)
    on_DistanceChanged: if (running) Qt.callLater(_restart)
    onTextChanged: if (running) Qt.callLater(_restart)

    function _restart() {
        _run?.stop()
        _run?.destroy()
        _run = running ? run.createObject(marquee) : null
        words.x = 0
    }

    TText {
        id: words
        width: marquee.running ? implicitWidth : marquee.width
    }

    Component {
        id: run

        SequentialAnimation {
            running: true
            loops: Animation.Infinite

            PropertyAction { target: words; property: "x"; value: 0 }
            PauseAnimation { duration: 1200 }
            NumberAnimation {
                target: words
                property: "x"
                to: -marquee._distance
                duration: marquee._jumps ? 0 : Math.max(400, Math.min(20000, marquee._distance * 25))
            }
            PauseAnimation { duration: 1800 }
        }
    }
}
