import QtQuick
import Tavlo.Ui

/// A large card with a caption. Its children fill the room below that.
Rectangle {
    id: card

    property alias caption: heading.text
    default property alias content: body.data

    radius: 18
    color: C.alpha(C.card, 0.8)
    border.color: C.border

    children: [
        TText { id: heading; x: 16; y: 14; width: card.width - 32; size: 16; weight: 700 },
        Item {
            id: body
            x: 16
            y: heading.text ? heading.y + heading.height + 6 : 16
            width: card.width - 32
            height: card.height - y - 13
        }
    ]
}
