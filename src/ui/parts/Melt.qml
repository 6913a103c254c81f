import QtQuick
import Tavlo.Ui

/// An overlay that melts in and out. From the moment it is hidden it takes neither focus nor clicks.
Item {
    id: melt

    property bool shown: false
    /// How far below its place it lies when hidden.
    property real rise: 10
    /// Content that is built only once the overlay has been shown; plain children work too.
    property alias builder: built.sourceComponent
    property real progress: shown ? 1 : 0

    enabled: shown
    visible: shown || progress > 0
    opacity: 1 - Math.pow(1 - progress, 3)
    transform: Translate { y: melt.rise * (1 - melt.opacity) }

    Behavior on progress { NumberAnimation { duration: Motion.guide(260) } }

    onShownChanged: if (shown) built.active = true
    Component.onCompleted: built.active = shown

    Loader { id: built; anchors.fill: parent; active: false }
}
