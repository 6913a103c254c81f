import QtQuick
import Tavlo.Ui

/// A shortcut to a section or a tool.
TFocus {
    id: card

    /// A `HomeTile`.
    required property var tile

    height: 116
    label: tile.title
    radius: 18
    focusScale: 1.03

    Shade {
        anchors.fill: parent
        radius: card.radius
        colors: [C.card, C.isLight ? C.surface : "#120E1A"]
        from: Qt.point(0, 0)
        to: Qt.point(1, 1)
    }
    Rectangle { anchors.fill: parent; radius: card.radius; color: "transparent"; border.color: C.border }
    Rectangle {
        x: 16
        y: 16
        width: 42
        height: 42
        radius: 12
        color: C.alpha(card.tile.color, 0.16)
        border.color: C.alpha(card.tile.color, 0.5)

        Icon {
            anchors.centerIn: parent
            name: card.tile.icon
            size: 24
            color: C.isLight ? Qt.darker(card.tile.color, 1.5) : card.tile.color
        }
    }
    TText { x: 16; y: card.height - height - 14; width: card.width - 32; text: card.label; size: 16; weight: 700 }
}
