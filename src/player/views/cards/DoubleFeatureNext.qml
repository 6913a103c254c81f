import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Between the two films of a double feature.
UpNextCard {
    heading: cards.countdown > 0
             ? I18n.l("Programme double · dans %1s", "Double feature · in %1s").arg(cards.countdown)
             : I18n.l("Programme double", "Double feature")
    playText: I18n.l("Lancer", "Play")
    stopText: I18n.l("Arrêter là", "Stop here")
    onPlay: cards.startSecondFilm()
    onStop: cards.declineSecondFilm()
}
