import QtQuick
import Tavlo.Ui

/// The ground of a card that is no poster: a channel, a programme, a person.
TFocus {
    id: card

    radius: 14
    focusScale: 1.04

    Rectangle {
        anchors.fill: parent
        radius: card.radius
        color: card.highlighted ? C.over(C.alpha(C.accent, 0.16), C.card) : C.alpha(C.card, 0.8)
        border.color: C.border
    }
}
