import QtQuick
import Tavlo.Ui

/// An overlay that melts in and out. From the moment it is hidden it takes neither focus nor clicks.
Item {
    property bool shown: false
    property real progress: shown ? 1 : 0

    enabled: shown
    visible: shown || progress > 0
    opacity: 1 - Math.pow(1 - progress, 3)

    Behavior on progress { NumberAnimation { duration: Motion.guide(260) } }
}
