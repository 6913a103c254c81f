import QtQuick
import Tavlo.Ui

/// Lets `value` run softly from 0 to 1 and back, again and again. It rests while the item that
/// holds it isn't seen, and stays at 0 with reduced effects.
UiActivity {
    id: sway

    /// Of one way.
    property int duration: 1000
    readonly property real value: (1 - Math.cos(phase * 2 * Math.PI)) / 2
    property real phase

    NumberAnimation on phase {
        running: !Perf.reduced
        paused: running && !sway.active
        loops: Animation.Infinite
        from: 0
        to: 1
        duration: 2 * sway.duration
        onStopped: sway.phase = 0
    }
}
