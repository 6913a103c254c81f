import QtQuick
import Tavlo.Artwork
import Tavlo.Cards
import Tavlo.Ui

/// A channel's logo over its name (`label`).
SmallCard {
    id: root

    /// A `TitleCard` whose caption is the name to show.
    property var card

    width: Ui.px(168)
    height: 80 + Ui.px(20)
    label: card.caption
    debugLabel: "channel-card"

    ChannelLogo {
        x: 20
        y: 12
        width: root.width - 40
        height: 54
        name: root.card.item.name
        cover: root.card.item.cover
        pictureWidth: 144
        textSize: 18
        radius: 8
    }
    FocusMarquee {
        x: 10
        y: 72
        width: root.width - 20
        active: root.highlighted
        horizontalAlignment: Text.AlignHCenter
        text: root.label
        size: 14
        weight: 700
    }
    SourceChip { x: 6; y: 6; visible: label !== ""; label: root.card.sourceLabel }
}
