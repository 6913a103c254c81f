import QtQuick
import Tavlo.Cards
import Tavlo.Details

/// The poster that heads a title's page in a narrow window. It flies in from the card that was
/// pressed, and back to it.
Item {
    id: block

    required property TitleScreen screen
    required property TitlePage controller

    readonly property real _away: screen.cardPlace.width > 0 ? 1 - screen.presence : 0

    implicitHeight: 350

    Loader {
        id: poster

        readonly property point _place: block._away > 0 ? block.mapToItem(block.screen, x, y) : Qt.point(0, 0)

        x: (block.width - width) / 2
        width: 220
        height: 330
        transform: [
            Scale {
                xScale: 1 + block._away * (block.screen.cardPlace.width / poster.width - 1)
                yScale: 1 + block._away * (block.screen.cardPlace.height / poster.height - 1)
            },
            Translate {
                x: block._away * (block.screen.cardPlace.x - poster._place.x)
                y: block._away * (block.screen.cardPlace.y - poster._place.y)
            }
        ]
        active: block.visible
        sourceComponent: AutoPoster {
            item: block.controller.item
            fallbackUrl: block.controller.artwork.poster
            pictureWidth: 280
            radius: 10
        }
    }
}
