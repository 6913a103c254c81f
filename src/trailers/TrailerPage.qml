import QtQuick
import Tavlo.Playback
import Tavlo.Trailers
import Tavlo.Ui

/// A page that plays trailers over the whole window. Its children lie over the picture.
Page {
    id: page

    required property TrailerPlayback playback
    /// The film's, until its trailer begins.
    property string backdrop
    /// There is nothing to play.
    property bool failed: playback.failed
    default property alias content: over.data

    color: "black"

    Loader {
        anchors.fill: parent
        active: page.playback.engine !== null
        sourceComponent: PlaybackVideo { engine: page.playback.engine }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: page.playback.showing ? 0 : 1
        visible: opacity > 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(300) } }

        NetImage { anchors.fill: parent; url: page.backdrop; pictureWidth: page.width; opacity: 0.35 }
        Spinner { anchors.centerIn: parent; visible: !page.failed && page.isOpen; size: 44 }
    }
    Item { id: over; anchors.fill: parent }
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
        visible: page.failed
        icon: "movie"
        title: I18n.l("Bande-annonce introuvable", "Trailer not found")
        titleColor: "white"

        TButton { text: I18n.l("Fermer", "Close"); autofocus: true; onTapped: page.close() }
    }
}
