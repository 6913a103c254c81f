import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// One of a person's best rated titles.
TFocus {
    id: tile

    /// A `MediaItem`.
    property var item
    property real rating

    label: item.cardTitle
    implicitHeight: Math.max(58, Ui.px(50)) + 16
    radius: 12
    ownLook: true

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.highlighted ? C.alpha(C.accent, 0.18) : C.card
        border { width: tile.highlighted ? 2 : 1; color: tile.highlighted ? C.accent : C.border }
    }
    AutoPoster {
        x: 8
        anchors.verticalCenter: parent.verticalCenter
        width: 40
        height: 58
        item: tile.item
        pictureWidth: 120
        radius: 6
    }
    Column {
        x: 58
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2

        TText { width: tile.width - 66; text: tile.label; size: 13.5; weight: 700; lines: 2 }
        TText { text: "★ " + Format.decimal(tile.rating); size: 11.5; weight: 800; color: C.gold }
    }
}
