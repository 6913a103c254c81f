import QtQuick
import Tavlo.Ui

/// A match of today.
TFocus {
    id: card

    required property int index
    /// A `HomeTile`.
    required property var tile

    y: 8
    width: Ui.px(300)
    height: Ui.px(112)
    label: tile.title
    radius: 14
    focusScale: 1.03

    Rectangle { anchors.fill: parent; radius: card.radius; color: C.alpha(C.card, 0.8); border.color: C.border }
    Column {
        x: 16
        width: card.width - 32
        anchors.verticalCenter: parent.verticalCenter
        spacing: 4

        TText { width: parent.width; text: card.tile.badge; size: 12.5; weight: 700; color: C.accent2 }
        TText { width: parent.width; text: card.label; size: 16; weight: 800; lines: 2 }
        TText { width: parent.width; text: I18n.l("Trouver la chaîne", "Find the channel"); size: 12.5; color: C.muted }
    }
}
