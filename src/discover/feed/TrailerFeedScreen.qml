import QtQuick
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Discover
import Tavlo.Trailers
import Tavlo.Ui

/// The page "trailer_feed": one trailer after the other, with the film's name and what can be done.
TrailerPage {
    id: page

    playback: feed.playback
    backdrop: info.backdrop
    failed: feed.exhausted

    TrailerFeed { id: feed }
    TitleInfo { id: info; item: feed.item }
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
}
