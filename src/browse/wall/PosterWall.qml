import QtQuick
import Tavlo.Ui
import Tavlo.Cards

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

    delegate: Entrance {
        id: cell

        required index
        required property var card

        width: wall.cellWidth
        height: wall.cellHeight
        z: poster.z
        plays: index < 18

        PosterCard {
            id: poster
            anchors.fill: parent
            anchors.margins: wall.spacing / 2
            card: cell.card
            autofocus: wall.autofocus && cell.index === 0
            onPreviewed: wall.previewed(cell.card)
        }
    }
}
