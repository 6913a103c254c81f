import QtQuick
import Tavlo.Playback
import Tavlo.Trailers
import Tavlo.Ui

/// One trailer over the whole window. OK pauses.
Page {
    id: page

    property alias watchAddress: viewing.watchAddress
    property string backdrop

    readonly property TrailerPlayback trailer: viewing.playback

    color: "black"

    TrailerViewing { id: viewing }
    Loader {
        anchors.fill: parent
        active: page.trailer.engine !== null
        sourceComponent: PlaybackVideo { engine: page.trailer.engine }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: page.trailer.showing ? 0 : 1
        visible: opacity > 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(300) } }
        NetImage { anchors.fill: parent; url: page.backdrop; pictureWidth: page.width; opacity: 0.35 }
        Spinner { anchors.centerIn: parent; visible: !page.trailer.failed && page.isOpen; size: 44 }
    }
    FocusTile {
        anchors.fill: parent
        visible: !page.trailer.failed
        autofocus: true
        label: I18n.l("Bande-annonce", "Trailer")
        onTapped: page.trailer.togglePause()
    }
    Rectangle {
        anchors.centerIn: parent
        visible: page.trailer.paused
        width: 84
        height: 84
        radius: 42
        color: C.alpha("black", 0.55)

        Icon { anchors.centerIn: parent; name: "pause"; filled: true; size: 44; color: "white" }
    }
    ProgressBar {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 40 }
        visible: page.trailer.paused
        color: C.alpha("white", 0.24)
        value: page.trailer.progress
    }
    IconButton {
        x: 12
        y: 12
        visible: FocusNav.pointerLeads
        focusable: false // the remote has BACK for that
        icon: "arrow_back"
        color: "white"
        label: I18n.l("Retour", "Back")
        onTapped: page.close()
    }
    EmptyState {
        anchors.centerIn: parent
        visible: page.trailer.failed
        icon: "movie"
        title: I18n.l("Bande-annonce introuvable", "Trailer not found")
        titleColor: "white"

        TButton { text: I18n.l("Fermer", "Close"); autofocus: true; onTapped: page.close() }
    }
}
