import QtQuick
import Tavlo.Artwork
import Tavlo.Discover
import Tavlo.Ui

/// One of `Discovery.offers`. Its covers and logos only decorate.
TFocus {
    id: tile

    property string offer
    property var covers: []
    property var channels: []

    readonly property bool _large: height > 420
    readonly property var _look: {
        switch (offer) {
        case "tonight":
            return { icon: "theaters-fill", tint: C.accent, first: 0, count: 5,
                     title: I18n.l("On regarde quoi ce soir ?", "What to watch tonight"),
                     text: I18n.l("Quelques questions, puis un titre de ton catalogue.",
                                  "A few questions, then a title from your catalog.") }
        case "tonight_tv":
            return { icon: "live_tv-fill", tint: "#4F7CFF", first: 0, count: 0,
                     title: I18n.l("Ce soir à la TV", "Tonight on TV"),
                     text: I18n.l("La soirée sur tes chaînes favorites.", "The evening on your favorite channels.") }
        case "surprise":
            return { icon: "casino-fill", tint: "#8B5CF6", first: 5, count: 3,
                     title: I18n.l("Surprise", "Surprise"),
                     text: I18n.l("On choisit pour toi. 5 secondes pour dire « pas ça ».",
                                  "We pick for you. 5 seconds to say “not this”.") }
        default:
            return { icon: "movie-fill", tint: "#F97316", first: 8, count: 3,
                     title: I18n.l("Bandes-annonces", "Trailers"),
                     text: I18n.l("L’une après l’autre, jusqu’à ce qu’un film te tente.",
                                  "One after another, until a film tempts you.") }
        }
    }

    label: _look.title
    radius: 18

    Shade {
        anchors.fill: parent
        radius: tile.radius
        colors: [C.over(C.alpha(tile._look.tint, tile.highlighted ? 0.4 : 0.26), C.card), C.card]
        stops: [0, 0.75]
    }
    Rectangle { anchors.fill: parent; radius: tile.radius; color: "transparent"; border.color: C.border }
    Item {
        id: art

        anchors { fill: parent; margins: tile._large ? 40 : 22; bottomMargin: tile.height - words.y + (tile._large ? 48 : 20) }
        visible: height > 40

        CoverFan {
            id: fan

            anchors.fill: parent
            covers: tile.covers
            first: tile._look.first
            count: tile._look.count
            spread: tile.highlighted

            Rectangle {
                anchors.centerIn: parent
                visible: tile.offer === "surprise"
                z: 10
                width: fan.coverWidth
                height: fan.coverWidth * 1.5
                radius: 10
                color: tile._look.tint

                TText { anchors.centerIn: parent; text: "?"; size: fan.coverWidth * 0.7; weight: 900; color: "white" }
            }
            Rectangle {
                anchors.centerIn: parent
                visible: tile.offer === "trailer_feed"
                z: 10
                width: 54
                height: 54
                radius: 27
                color: C.alpha("black", 0.6)
                border { width: 2; color: "white" }

                Icon { anchors.centerIn: parent; name: "play_arrow-fill"; size: 32; color: "white" }
            }
        }
        Grid {
            id: logos

            readonly property int across: art.height > 200 ? 3 : 6
            readonly property real logoWidth: Math.min(190, (art.width + spacing) / across - spacing)

            anchors.centerIn: parent
            columns: across
            spacing: across === 3 ? 20 : 12

            Repeater {
                model: tile.offer === "tonight_tv" ? tile.channels : []

                ChannelLogo {
                    required property var modelData

                    width: logos.logoWidth
                    height: width * 0.68
                    name: modelData.name
                    cover: modelData.cover
                    pictureWidth: 190
                    textSize: 18
                    radius: 10
                }
            }
        }
    }
    Column {
        id: words

        x: tile._large ? 32 : 22
        y: tile.height - height - x + 2
        width: tile.width - 2 * x
        spacing: 4

        Row {
            spacing: 10

            Icon {
                id: pictogram

                anchors.verticalCenter: parent.verticalCenter
                name: tile._look.icon
                size: Ui.px(tile._large ? 32 : 24)
                color: C.accent3
            }
            TText {
                width: words.width - pictogram.size - 10
                text: tile.label
                size: tile._large ? 32 : 22
                weight: 800
                leading: 1.1
                lines: tile._large ? 2 : 1
            }
        }
        TText { width: words.width; text: tile._look.text; size: tile._large ? 17 : 15; lines: 2; color: C.body }
    }
}
