import QtQuick
import Tavlo.Artwork
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Ui

/// A slide of the carousel: the title's backdrop on the right, its words on the left.
TFocus {
    id: card

    /// A `HomeTile`.
    required property var tile

    readonly property bool _narrow: width < 600

    label: tile.title
    debugLabel: "featured-card"
    radius: 16
    focusScale: 1.005

    TitleInfo { id: info; item: card.tile.item }

    Rectangle { anchors.fill: parent; radius: card.radius; color: C.surface }

    NetImage {
        id: picture
        anchors { top: parent.top; bottom: parent.bottom; right: parent.right }
        width: card.width * (card._narrow ? 0.4 : 0.58)
        url: info.backdrop
        pictureWidth: 960
        alignment: Qt.point(0.5, 0.3)
        radius: card.radius
        placeholder: poster
        fallback: poster
    }
    Component {
        id: poster

        Item {
            AutoPoster {
                x: parent.width - width - 16
                y: 16
                width: height / 1.5
                height: parent.height - 32
                item: card.tile.item
                pictureWidth: 160
                radius: 10
            }
        }
    }
    Shade {
        anchors.fill: parent
        visible: picture.ready
        radius: card.radius
        colors: [C.surface, C.surface, C.alpha(C.surface, 0.84), "transparent"]
        stops: [0, 1 - picture.width / card.width + 0.015, 0.52 + (card._narrow ? 0.14 : 0), 0.78]
        from: Qt.point(0, 0.5)
        to: Qt.point(1, 0.5)
    }
    Rectangle { anchors.fill: parent; radius: card.radius; color: "transparent"; border.color: C.border }

    Column {
        id: words

        x: card._narrow ? 16 : 24
        width: card.width * (card._narrow ? 0.64 : 0.56) - 2 * x
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8

        TText { width: words.width; text: card.tile.badge; size: 11; weight: 800; tracking: 1.2; color: C.accent3 }
        Item {
            width: words.width
            height: logo.ready ? logo.height : title.height

            TText {
                id: title
                width: words.width
                visible: !logo.ready
                text: card.label
                size: card._narrow ? 23 : 30
                weight: 800
                leading: 1.1
                lines: 2
            }
            PictureView {
                id: logo
                width: Math.min(words.width, card._narrow ? 220 : 360)
                height: card._narrow ? 56 : 72
                source: info.logo
                pictureWidth: LogoArt.width
                whole: true
                alignment: Qt.point(0, 0.5)
            }
        }
        TText { width: words.width; visible: text !== ""; bottomPadding: 6; text: card.tile.subtitle; size: 13; color: C.muted }
        Rectangle {
            width: action.width + 30
            height: action.height + 16
            radius: height / 2
            color: card.highlighted ? C.accent3 : C.text

            Row {
                id: action
                x: 12
                y: 8
                spacing: 6

                Icon { anchors.verticalCenter: parent.verticalCenter; name: "play_arrow"; filled: true; size: 20; color: C.bg }
                TText { anchors.verticalCenter: parent.verticalCenter; text: card.tile.action; size: 14; weight: 800; color: C.bg }
            }
        }
    }
}
