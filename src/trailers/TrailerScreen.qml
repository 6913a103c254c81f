import QtQuick
import Tavlo.Trailers
import Tavlo.Ui

/// One trailer over the whole window. OK pauses.
TrailerPage {
    id: page

    property alias watchAddress: viewing.watchAddress

    playback: viewing.playback

    TrailerViewing { id: viewing }

    FocusTile {
        anchors.fill: parent
        visible: !page.failed
        autofocus: true
        label: I18n.l("Bande-annonce", "Trailer")
        onTapped: page.playback.togglePause()
    }
    Rectangle {
        anchors.centerIn: parent
        visible: page.playback.paused
        width: 84
        height: 84
        radius: 42
        color: C.alpha("black", 0.55)

        Icon { anchors.centerIn: parent; name: "pause"; filled: true; size: 44; color: "white" }
    }
    ProgressBar {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 40 }
        visible: page.playback.paused
        color: C.alpha("white", 0.24)
        value: page.playback.progress
    }
}
