import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// Offers two films in a row.
TFocus {
    id: card

    required property DoubleFeature feature

    label: I18n.l("Programme double", "Double feature")
    implicitHeight: words.height + 28
    radius: 14

    Rectangle {
        anchors.fill: parent
        radius: card.radius
        color: card.highlighted ? C.surface : C.alpha(C.card, 0.8)
        border.color: C.border
    }
    Icon { x: 20; anchors.verticalCenter: parent.verticalCenter; name: "theaters"; size: 30; color: C.accent3 }
    Column {
        id: words

        x: 68
        y: 14
        width: card.width - x - 20
        spacing: 3

        TText {
            width: words.width
            text: card.label + (card.feature.length !== "" ? "  ·  " + card.feature.length : "")
            size: 12.5
            weight: 700
            color: C.accent3
        }
        TText { width: words.width; text: card.feature.titles; size: 17; weight: 700 }
        TText {
            width: words.width
            text: I18n.l("Le second démarre tout seul après le premier.",
                         "The second starts by itself after the first.")
            size: 12.5
            color: C.muted
        }
    }
}
