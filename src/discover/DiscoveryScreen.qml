import QtQuick
import Tavlo.Discover
import Tavlo.Ui

/// The discover section: the first tile takes the left half, the others share the right.
Section {
    id: screen

    readonly property real inset: classic || Responsive.isPhone ? 20 : 48

    backdrop: AmbientGround {}

    Discovery { id: discovery }
    TText {
        id: heading

        x: screen.inset
        y: 4
        visible: !screen.classic && !Responsive.isPhone // there the shell names it
        text: I18n.l("Découvrir", "Discover")
        size: 28
        weight: 800
    }
    Item {
        id: stage

        /// Each tile's x, y, width and height in shares of the stage, by the number of tiles.
        readonly property var places: {
            const count = discovery.offers.length
            if (width < 700)
                return discovery.offers.map((offer, place) => [0, place / count, 1, 1 / count])
            if (width < Ui.px(900) && count === 4)
                return discovery.offers.map((offer, place) => [place % 2 / 2, place < 2 ? 0 : 0.5, 0.5, 0.5])
            return [[[0, 0, 1, 1]],
                    [[0, 0, 0.5, 1], [0.5, 0, 0.5, 1]],
                    [[0, 0, 0.485, 1], [0.485, 0, 0.515, 0.5], [0.485, 0.5, 0.515, 0.5]],
                    [[0, 0, 0.485, 1], [0.485, 0, 0.515, 0.42], [0.485, 0.42, 0.2575, 0.58],
                     [0.7425, 0.42, 0.2575, 0.58]]][count - 1]
        }

        x: screen.inset
        y: heading.visible ? heading.y + heading.height + 18 : 16
        width: screen.width - 2 * x + 16
        height: screen.height - y - 26

        Repeater {
            model: discovery.offers

            DiscoveryTile {
                required property int index
                required property string modelData
                readonly property var place: stage.places[index]

                x: Math.round(place[0] * stage.width)
                y: Math.round(place[1] * stage.height)
                width: Math.round(place[2] * stage.width) - 16
                height: Math.round(place[3] * stage.height) - 16
                offer: modelData
                covers: discovery.covers
                channels: discovery.channels
                onTapped: discovery.open(offer)
            }
        }
    }
}
