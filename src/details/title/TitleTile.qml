import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// A poster with its title, and perhaps a second line, below it.
Item {
    id: card

    /// A `MediaItem`.
    property var item
    property string caption
    property real pictureHeight: Math.round(width * 1.5)

    signal tapped()

    z: tile.z

    TFocus {
        id: tile

        width: card.width
        height: card.pictureHeight
        label: card.item.cardTitle
        radius: 12
        focusScale: 1.05
        onTapped: card.tapped()

        AutoPoster { anchors.fill: parent; item: card.item; pictureWidth: 160; radius: 12 }
    }
    Column {
        y: tile.height + 10

        FocusMarquee { width: card.width; text: tile.label; size: 13; weight: 600; active: tile.highlighted }
        TText { width: card.width; visible: text !== ""; text: card.caption; size: 11.5; color: C.muted }
    }
}
