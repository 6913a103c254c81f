import QtQuick
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Discover
import Tavlo.Playback
import Tavlo.Ui

/// The page "trailer_feed": one trailer after the other, with the film's name and what can be done.
Page {
    id: page

    color: "black"

    TrailerFeed { id: feed }
    TitleInfo { id: info; item: feed.item }
    Loader {
        anchors.fill: parent
        active: feed.playback.engine !== null
        sourceComponent: PlaybackVideo { engine: feed.playback.engine }
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: feed.playback.showing ? 0 : 1
        visible: opacity > 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(300) } }

        NetImage { anchors.fill: parent; url: info.backdrop; pictureWidth: page.width; opacity: 0.35 }
        Spinner { anchors.centerIn: parent; visible: !feed.exhausted && page.isOpen; size: 44 }
    }
    Shade {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: 300
        colors: ["transparent", "#D9000000"]
    }
    Item {
        anchors { fill: parent; margins: Responsive.isPhone ? 16 : 48 }
        visible: feed.hasFilm

        AutoPoster {
            id: poster

            anchors.bottom: parent.bottom
            visible: page.width >= 800
            width: visible ? 104 : 0
            height: 156
            item: feed.item
            pictureWidth: 160
            radius: 10
        }
        Column {
            anchors { left: poster.right; leftMargin: poster.visible ? 24 : 0; right: parent.right; bottom: parent.bottom }
            spacing: 16

            TText { width: parent.width; text: feed.title; size: 32; weight: 800; color: "white" }
            Row {
                spacing: 12

                IconButton {
                    style: IconButton.OverPicture
                    icon: "skip_previous-fill"
                    label: I18n.l("Précédent", "Previous")
                    onTapped: feed.previous()
                }
                IconButton {
                    style: IconButton.OverPicture
                    icon: "skip_next-fill"
                    label: I18n.l("Suivant", "Next")
                    autofocus: true
                    onTapped: feed.next()
                }
                TButton {
                    style: TButton.OverPicture
                    icon: "info"
                    text: I18n.l("Voir la fiche", "View details")
                    onTapped: feed.openFilm()
                }
                IconButton {
                    style: IconButton.OverPicture
                    icon: "favorite"
                    filled: feed.favorite
                    lit: feed.favorite
                    label: I18n.l("Favori", "Favorite")
                    onTapped: feed.toggleFavorite()
                }
            }
            ProgressBar { width: parent.width; height: 3; color: C.alpha("white", 0.24); value: feed.playback.progress }
        }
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
    Column {
        anchors.centerIn: parent
        visible: feed.exhausted
        spacing: 20

        TText { text: I18n.l("Bande-annonce introuvable", "Trailer not found"); size: 22; weight: 700; color: "white" }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: I18n.l("Fermer", "Close")
            autofocus: true
            onTapped: page.close()
        }
    }
}
