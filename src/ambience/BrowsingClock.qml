import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// The time, for the head of a screen. It rests while it isn't seen.
TText {
    property bool withDate: false

    text: withDate ? clock.time + " · " + clock.date : clock.time
    size: 13.5
    weight: 500
    color: C.muted

    UiActivity { id: activity }
    MinuteClock { id: clock; running: activity.active }
}
