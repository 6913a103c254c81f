import QtQuick
import Tavlo.Ui

/// Lets its children rise into place once, a little later for each position in a row or grid.
/// It is as large as its first child unless it is given a size.
Item {
    id: entrance

    property int index: 0
    /// The delay per position, in milliseconds. From the tenth on all start together.
    property int step: 45
    property real rise: 12
    property int duration: 240
    /// False: they simply stand there.
    property bool plays: true
    property real progress: 1

    /// Once more, for a delegate that is reused.
    function play() {
        coming.stop()
        progress = plays && Motion.rich ? 0 : 1
        if (progress === 0)
            coming.start()
    }

    implicitWidth: children[0]?.implicitWidth ?? 0
    implicitHeight: children[0]?.implicitHeight ?? 0
    opacity: progress
    transform: Translate { y: entrance.rise * (1 - entrance.progress) }

    Component.onCompleted: play()

    SequentialAnimation {
        id: coming

        PauseAnimation { duration: entrance.step * Math.max(0, Math.min(entrance.index, 10)) }
        NumberAnimation {
            target: entrance
            property: "progress"
            to: 1
            duration: entrance.duration
            easing.type: Easing.OutCubic
        }
    }
}
