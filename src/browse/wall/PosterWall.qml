import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// A grid of posters, in as many columns as fit; its `model` is a `CardsModel`.
TGrid {
    id: wall

    /// The greatest width of a card.
    property real extent: Responsive.posterExtent
    property real spacing: Responsive.isPhone ? 8 : 12
    /// The first card takes the focus when it appears.
    property bool autofocus: false
    readonly property int columns: Math.max(1, Math.ceil(rowWidth / (extent + spacing)))

    /// The focus, or the mouse, has come to this card.
    signal previewed(var card)

    topMargin: 4
    clearBefore: 16
    // A little of the next line shows that the wall goes on.
    clearAfter: Math.min(56, height - cellHeight - clearBefore)
    cellWidth: Math.max(1, Math.floor(rowWidth / columns))
    cellHeight: Math.round(Math.max(1, cellWidth - spacing) * 172 / 110 + spacing)

    // A grid of Qt 6.4 reuses delegates only when it jumps. Line by line it would build and destroy
    // every card, and the garbage collector would stall a held key. So its cells are empty, and
    // borrow their posters.
    delegate: Item {
        id: cell

        required property int index
        required property var card
        property WallPoster poster

        width: wall.cellWidth
        height: wall.cellHeight
        z: poster?.z ?? 0
        onIndexChanged: if (poster) poster.index = index
        onCardChanged: if (poster) poster.card = card
        Component.onCompleted: {
            poster = (spare.children[0] ?? posterMaker.createObject(spare, {card})) as WallPoster
            poster.moveInto(cell, index, card)
        }
        Component.onDestruction: if (poster && spare) poster.retireTo(spare)
    }

    Item { id: spare; visible: false }

    Component {
        id: posterMaker

        WallPoster {
            width: wall.cellWidth
            height: wall.cellHeight
            margin: wall.spacing / 2
            plays: index >= 0 && index < 18 && wall.currentIndex <= 0
            autofocus: wall.autofocus && index === 0
            onPreviewed: wall.previewed(card)
        }
    }
}
