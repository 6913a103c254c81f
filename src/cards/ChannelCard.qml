import QtQuick
import Tavlo.Artwork
import Tavlo.Cards
import Tavlo.Ui

/// A channel's logo over its name (`label`). The logo takes the height that the name leaves.
SmallCard {
    id: card

    /// A `MediaItem`.
    property var channel
    /// The name of its source, where that isn't the current one.
    property alias sourceLabel: source.label

    width: Ui.px(168)
    height: 80 + Ui.px(20)
    focusScale: 1.05
    debugLabel: "channel-card"

    ChannelLogo {
        x: 12
        y: 12
        width: card.width - 2 * x
        height: name.y - y - 8
        name: card.channel.name
        cover: card.channel.cover
        pictureWidth: 144
        textSize: 18
        radius: 8
    }
    FocusMarquee {
        id: name

        x: 12
        y: card.height - height - 10
        width: card.width - 2 * x
        active: card.highlighted
        horizontalAlignment: Text.AlignHCenter
        text: card.label
        size: 13
        weight: 700
        color: card.highlighted ? C.text : C.muted
    }
    SourceChip { id: source; x: 6; y: 6; visible: label !== "" }
}
