import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The card that leads on from a title's end. The arrows stay inside it.
FocusRegion {
    id: root

    required property Player player

    readonly property EndCards cards: player.session.cards

    // In the small window a card shrinks with the picture.
    width: parent.width / scale
    height: parent.height / scale
    scale: Math.max(0.1, Math.min(1, parent.height / 540))
    transformOrigin: Item.TopLeft
    visible: cards.isUp
    leftBy: 0

    Loader {
        anchors { right: parent.right; bottom: parent.bottom; margins: 24 }
        active: root.cards.card === EndCards.Next
        sourceComponent: UpNextCard {
            cards: root.cards
            heading: cards.countdown > 0
                     ? I18n.l("Épisode suivant dans %1s", "Next episode in %1s").arg(cards.countdown)
                     : I18n.l("Épisode suivant", "Next episode")
            playText: I18n.l("Lire maintenant", "Play now")
            stopText: I18n.l("Annuler", "Cancel")
            onPlay: cards.playNext()
            onStop: cards.cancelNext()
        }
    }
    Loader {
        anchors { right: parent.right; bottom: parent.bottom; margins: 24 }
        active: root.cards.card === EndCards.DoubleFeature
        sourceComponent: DoubleFeatureNext { cards: root.cards }
    }
    Loader {
        anchors.fill: parent
        active: root.cards.card === EndCards.FilmDone
        sourceComponent: PlaybackEndCard { cards: root.cards; onFinish: root.player.leave() }
    }
    Loader {
        anchors.fill: parent
        active: root.cards.card === EndCards.AskIfWatching
        sourceComponent: StillWatchingCard { cards: root.cards; onLeave: root.player.leave() }
    }
    Loader {
        anchors.fill: parent
        active: root.cards.card === EndCards.Bedtime
        sourceComponent: KidsBedtimeCard { limit: root.cards.episodeLimit; onLeave: root.player.leave() }
    }
    Loader {
        anchors.fill: parent
        active: root.cards.card === EndCards.SeriesDone
        sourceComponent: SeriesDoneCard { wrap: root.cards.seriesWrap; onFinish: root.player.leave() }
    }
}
