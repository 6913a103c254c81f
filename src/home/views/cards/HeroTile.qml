import QtQuick
import Tavlo.Ui

/// A children's hero, on its own colour and with the cover of its title.
TFocus {
    id: card

    required property int index
    /// A `HomeTile`.
    required property var tile

    width: 260
    height: 150
    label: tile.title
    radius: 24
    focusScale: 1.06
    glowColor: tile.color

    Shade {
        anchors.fill: parent
        radius: card.radius
        colors: [card.tile.color, C.mix(card.tile.color, "black", 0.35)]
        from: Qt.point(0, 0)
        to: Qt.point(1, 1)
    }
    NetImage {
        x: card.width - width - 16
        y: 12
        width: 84
        height: 126
        rotation: 0.06 * 180 / Math.PI
        url: card.tile.item.cover
        pictureWidth: 120
        radius: 10
    }
    TText {
        x: 18
        y: card.height - height - 16
        width: card.width - x - 108
        text: card.label
        size: 22
        weight: 800
        leading: 1.05
        lines: 3
        color: "white"
        style: Text.Raised
        styleColor: "#66000000"
    }
}
