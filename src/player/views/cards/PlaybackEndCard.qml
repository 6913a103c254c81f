pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Cards
import Tavlo.Player
import Tavlo.Ui

/// After a film: stars, the way back to its beginning, and what to watch next. What comes late has
/// its place from the start, so that nothing moves under the viewer's thumb.
Item {
    id: root

    required property EndCards cards

    readonly property FilmEnd film: cards.film

    signal finish()

    // Where the picture has no time or no room to step aside, the words need a ground.
    Shade {
        anchors.fill: parent
        visible: Perf.reduced || !Responsive.isWide
        from: Qt.point(0, 0.5)
        to: Qt.point(1, 0.5)
        colors: [C.alpha("black", 0.55), C.alpha("black", 0.92)]
    }

    Column {
        x: Math.min(root.width * 0.75 - width / 2, root.width - width - 24)
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(520, root.width - 48)

        CentredText { text: I18n.l("Tu viens de regarder", "You just watched"); size: 17; color: C.muted }
        CentredText {
            topPadding: 4
            bottomPadding: 12
            text: root.film.title
            size: 38
            weight: 800
            tracking: -0.4
            leading: 1.12
            lines: 2
        }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.film.canRate
            spacing: 4

            Repeater {
                model: 5

                TFocus {
                    id: star

                    required property int index
                    readonly property bool given: index < root.film.stars

                    width: 56
                    height: 56
                    radius: 16
                    label: (index + 1) + " / 5"
                    autofocus: index === 2
                    onTapped: root.film.rate(index + 1)

                    Icon {
                        anchors.centerIn: parent
                        name: star.given ? "star-fill" : "star"
                        size: 38
                        color: star.given || star.highlighted ? "#FBBF24" : C.muted
                    }
                }
            }
        }
        CentredText {
            height: Ui.px(52)
            topPadding: 12
            visible: root.film.canRate
            text: root.film.ratingNote
            lines: 1
            color: C.alpha("white", 0.85)
        }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 12

            TButton { icon: "replay"; text: I18n.l("Revoir", "Watch again"); onTapped: root.cards.watchAgain() }
            TButton {
                icon: "check"
                text: I18n.l("Terminer", "Finish")
                autofocus: !root.film.canRate
                onTapped: root.finish()
            }
        }

        Item {
            width: parent.width
            height: ideas.y + 188
            // Without a backend none will come.
            visible: root.film.canRate

            CentredText {
                id: heading
                y: 36
                visible: root.film.ideas.count > 0
                text: I18n.l("À VOIR ENSUITE", "WATCH NEXT")
                size: 13
                weight: 700
                tracking: 1.2
                color: C.muted
            }
            Row {
                id: ideas
                anchors.horizontalCenter: parent.horizontalCenter
                y: heading.y + heading.implicitHeight + 2
                spacing: -4

                Repeater {
                    model: root.film.ideas

                    PosterCard {
                        required card
                        required property int index

                        width: 128
                        height: 188
                        visible: index < Math.max(1, Math.floor((root.width - 48) / 124))
                        showsHeart: false
                        open: card => root.cards.openIdea(card)
                    }
                }
            }
        }
    }
}
