import QtQuick
import Tavlo.Player
import Tavlo.Sports
import Tavlo.Ui

/// The score of a followed team's match, while it is under way.
DarkPlate {
    visible: score.text !== ""
    darkness: 0.5
    radius: 20

    TText {
        text: score.text
        size: 14
        weight: 700
        color: "white"

        LiveScore { id: score }
    }
}
