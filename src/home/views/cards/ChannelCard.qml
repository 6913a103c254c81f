import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// A channel with its logo and name.
TFocus {
    id: card

    required property int index
    /// A `HomeTile`.
    required property var tile

    width: Ui.px(168)
    height: 102 + Ui.px(16)
    label: tile.title
    debugLabel: "channel-card"
    radius: 14
    focusScale: 1.05

    Rectangle {
        anchors.fill: parent
        radius: card.radius
        color: card.highlighted ? C.over(C.alpha(C.accent, 0.18), C.surface) : C.card
        border.color: C.border
    }
    ChannelLogo {
        x: 12
        y: 12
        width: card.width - 24
        height: 72
        name: card.tile.item.name
        cover: card.tile.item.cover
        pictureWidth: 144
        textSize: 18
        radius: 8
    }
    FocusMarquee {
        x: 12
        y: 92
        width: card.width - 24
        active: card.highlighted
        horizontalAlignment: Text.AlignHCenter
        text: card.label
        size: 13
        weight: 700
        color: card.highlighted ? C.text : C.muted
    }
}
