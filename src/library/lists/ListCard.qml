import QtQuick
import Tavlo.Cards
import Tavlo.Metadata
import Tavlo.Ui

/// A `ListSummary`: its three newest covers over the colour of the first. It leaves 8 free all round.
Item {
    id: card

    required property string name
    required property string emoji
    required property string line
    required property var newest
    property alias autofocus: tile.autofocus

    signal tapped()
    signal menu()

    z: tile.z

    TFocus {
        id: tile

        anchors { fill: parent; margins: 8 }
        label: card.name
        radius: 18
        focusScale: 1.03
        onTapped: card.tapped()
        onMenu: card.menu()

        PosterTint { id: tint; address: card.newest[0]?.cover ?? ""; pictureWidth: 160; wanted: true }
        Shade {
            anchors.fill: parent
            radius: tile.radius
            colors: [C.over(C.alpha(tint.color, tint.known ? 0.45 : 0), C.card), C.card]
        }
        Rectangle { anchors.fill: parent; radius: tile.radius; color: "transparent"; border.color: C.border }
        Row {
            id: covers

            x: 20
            y: 18
            spacing: 10

            Repeater {
                model: 3

                Rectangle {
                    id: slot

                    required property int index

                    width: Math.floor((tile.width - 60) / 3)
                    height: Math.round(width * 1.5)
                    radius: 8
                    color: C.ink(0.05)

                    Loader {
                        anchors.fill: parent
                        active: slot.index < card.newest.length
                        sourceComponent: AutoPoster { item: card.newest[slot.index]; pictureWidth: 160; radius: 8 }
                    }
                }
            }
        }
        TText { id: sign; x: 20; anchors.verticalCenter: words.verticalCenter; text: card.emoji; size: 26 }
        Column {
            id: words

            x: sign.x + (card.emoji === "" ? 0 : sign.width + 12)
            y: covers.y + covers.height + 11
            width: tile.width - x - 20

            TText { width: words.width; text: card.name; size: 20; weight: 700 }
            TText { width: words.width; text: card.line; size: 14; color: C.muted }
        }
    }
}
