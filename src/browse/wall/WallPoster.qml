import QtQuick
import Tavlo.Ui
import Tavlo.Cards

/// A poster that a `PosterWall` lends to one cell after the other.
Entrance {
    id: root

    /// A `TitleCard`.
    required property var card
    property real margin
    property alias autofocus: poster.autofocus

    signal previewed()

    function moveInto(cell: Item, place: int, shown) {
        card = shown
        parent = cell
        index = place
        play()
    }

    /// The tile that holds the focus goes with its row, so that the focus is given anew.
    function retireTo(shelf: Item) {
        if (poster.tile.focus) {
            destroy()
            return
        }
        parent = shelf
        index = -1
    }

    index: -1
    z: poster.z

    PosterCard {
        id: poster
        anchors.fill: parent
        anchors.margins: root.margin
        card: root.card
        onPreviewed: root.previewed()
    }
}
