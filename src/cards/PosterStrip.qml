import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// A titled row of posters; its `model` is a `CardsModel`.
CardStrip {
    id: strip

    /// Of a card, its margins included. `rowHeight` is the height, with the caption's.
    property real cardWidth: 150
    /// With numerals, as a top ten.
    property bool ranked: false
    /// The cards have a `caption` below them.
    property bool captioned: false
    /// The first cards rise into place one after the other.
    property bool entrance: false
    /// The first card takes the focus when it appears.
    property bool autofocus: false
    /// What OK does with a card.
    property var open: card => CardActions.open(card)

    /// The focus, or the mouse, has come to this card.
    signal previewed(int index, var card)

    rowHeight: 236
    overhang: ranked ? 4 : 8

    delegate: Entrance {
        id: slot

        required index
        required property var card

        width: ranking.x + strip.cardWidth
        height: strip.rowHeight
        z: poster.z
        plays: strip.entrance && index < 8
        onProgressChanged: if (poster.tile.activeFocus) strip.highlight.follow()

        RankedPoster {
            id: ranking
            x: overhang
            width: strip.cardWidth
            height: slot.height - (strip.captioned ? Ui.px(20) : 0)

            // A card that leaves the list has the index -1. If its width changed with that, the
            // view would leave it on the screen.
            Binding on rank {
                when: slot.index >= 0
                value: strip.ranked ? slot.index + 1 : 0
                restoreMode: Binding.RestoreNone
            }

            PosterCard {
                id: poster
                anchors.fill: parent
                card: slot.card
                open: strip.open
                autofocus: strip.autofocus && slot.index === 0
                onPreviewed: strip.previewed(slot.index, slot.card)
            }
        }
        Loader {
            x: ranking.x + poster.frame.x
            y: poster.frame.y + poster.frame.height + 12
            active: strip.captioned
            sourceComponent: TText {
                width: strip.cardWidth - poster.frame.x
                text: slot.card.caption
                size: 12.5
                weight: 600
                color: C.muted
            }
        }
    }
}
