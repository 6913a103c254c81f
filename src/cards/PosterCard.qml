import QtQuick
import Tavlo.Artwork
import Tavlo.Cards
import Tavlo.Metadata
import Tavlo.Ui

/// The one portrait tile of a title. Its picture is the largest of 2:3 that leaves 8 free at the
/// sides and 10 above and below. As the delegate of a `CardsModel`: `PosterCard { required card }`.
Item {
    id: root

    /// A `TitleCard`.
    property var card
    /// What OK and the menu's first row do with the card.
    property var open: card => CardActions.open(card)
    property var showMenu: card => CardActions.showMenu(card, tile, open)
    property alias autofocus: tile.autofocus
    /// False where all cards are favourites.
    property bool showsHeart: true
    readonly property alias tile: tile
    /// Where the picture lies.
    readonly property alias frame: tilt

    /// The focus, or the mouse, has come to it.
    signal previewed()

    readonly property var _item: card.item
    readonly property real _pictureWidth: Perf.reduced ? 120 : 160
    property real _band: tile.highlighted || Responsive.isPhone ? 1 : 0

    function _announce() {
        CardActions.report(card, tile)
        previewed()
    }

    implicitWidth: 150
    implicitHeight: 236
    z: tile.z
    on_ItemChanged: LogoArt.prefetch(_item, !Responsive.isPhone)

    Behavior on _band {
        enabled: !Perf.reduced

        SequentialAnimation {
            PauseAnimation { duration: 50 } // a card that a held key passes builds no band
            NumberAnimation { duration: 180 }
        }
    }

    HoverTilt {
        id: tilt

        x: Math.round((root.width - width) / 2)
        y: Math.round((root.height - height) / 2)
        width: Math.round(Math.min(root.width - 16, (root.height - 20) / 1.5))
        height: Math.round(width * 1.5)

        TFocus {
            id: tile

            anchors.fill: parent
            label: root.card.title
            debugLabel: "poster-card"
            radius: 8
            focusScale: 1.06
            menuEnabled: !root.card.isChannel
            glowColor: tint.known ? tint.color : C.accent
            onTapped: root.open.call(null, root.card)
            onMenu: root.showMenu.call(null, root.card)
            onHoveredChanged: if (hovered) root._announce()
            onActiveFocusChanged: {
                if (!activeFocus)
                    return
                LogoArt.focused(root._item)
                root._announce()
            }

            PosterTint {
                id: tint
                address: tile.highlighted ? poster.url : ""
                pictureWidth: root._pictureWidth
                wanted: tile.activeFocus
            }
            Glow { anchors.fill: parent; radius: 8; blur: 16; offsetY: 6; color: "#59000000" }
            AutoPoster {
                id: poster
                anchors.fill: parent
                item: root._item
                pictureWidth: root._pictureWidth
                radius: 8
            }
            Loader {
                anchors.fill: parent
                // A plate tells the title already.
                active: root._band > 0 && !poster.failed
                opacity: root._band
                sourceComponent: TitleBand { text: tile.label; lines: tile.activeFocus ? 5 : 2 }
            }
            Loader {
                anchors.fill: parent
                active: root.card.hasMarks
                sourceComponent: PosterMarks { card: root.card; showsHeart: root.showsHeart; onPlate: poster.failed }
            }
        }
    }
}
