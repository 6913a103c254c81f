import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// A person's photo and life, their best titles, and the heading of all of them.
Column {
    id: header

    required property PersonPage controller
    /// For a person of whom the movie database has none.
    property string photo

    Row {
        spacing: 18

        Portrait {
            width: 118
            height: 177
            radius: 16
            url: header.controller.photo || header.photo
            pictureWidth: 240
            initials: header.controller.initials
            initialsSize: 30
        }
        FocusRegion {
            width: Math.min(900, header.width - 136)
            height: life.height
            snapToTop: true

            Column {
                id: life

                width: parent.width

                TText { width: life.width; text: header.controller.name; size: 23; weight: 900; lines: 2 }
                TText {
                    width: life.width
                    visible: text !== ""
                    topPadding: 6
                    text: header.controller.facts
                    size: 13.5
                    lines: 2
                    color: C.muted
                }
                TText {
                    id: biography

                    width: life.width
                    visible: text !== ""
                    topPadding: 12
                    bottomPadding: 4
                    text: header.controller.biography
                    size: 13.5
                    leading: 1.45
                    lines: more.open ? 100 : 4
                    color: C.body
                }
                TFocus {
                    id: more

                    property bool open: false

                    x: -8
                    width: moreText.width + 16
                    height: moreText.height + 10
                    visible: biography.truncated || open
                    radius: 8
                    label: open ? I18n.l("Réduire", "Show less") : I18n.l("Lire la suite ›", "Read more ›")
                    onTapped: open = !open

                    TText {
                        id: moreText

                        anchors.centerIn: parent
                        text: more.label
                        size: 13.5
                        weight: 700
                        color: C.isLight ? C.accent3 : C.accent
                    }
                }
            }
        }
    }
    FocusRegion {
        width: header.width
        height: best.y + best.height
        visible: header.controller.best.count > 0
        snapToTop: true

        TText {
            id: bestHeading

            y: 16
            text: I18n.l("Ses incontournables (dispo chez toi)", "Essential titles (available to you)")
            weight: 800
            color: C.accent2
        }
        Row {
            id: best

            y: bestHeading.y + bestHeading.height + 10
            spacing: 10

            Repeater {
                model: header.controller.best

                BestTitle {
                    required property int index
                    required item
                    required rating

                    width: (header.width + 10) / Math.max(1, header.controller.best.count) - 10
                    onTapped: header.controller.openBest(index)
                }
            }
        }
    }
    SectionHead {
        width: header.width
        text: I18n.l("Dans ton catalogue", "In your catalog")

        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: count.width + 18
            height: count.height + 4
            visible: header.controller.titles.count > 0
            radius: height / 2
            color: C.badge

            TText { id: count; anchors.centerIn: parent; text: header.controller.titles.count; size: 12.5; weight: 700; color: C.accent3 }
        }
    }
    Item {
        width: header.width
        height: 74
        visible: header.controller.stage === PersonPage.Matching

        Spinner { anchors.centerIn: parent; size: 22 }
    }
    Column {
        visible: header.controller.stage === PersonPage.Complete && header.controller.titles.count === 0
        topPadding: 24
        spacing: 12

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "movie"; size: 44; color: C.ink(0.2) }
        TText {
            width: header.width
            horizontalAlignment: Text.AlignHCenter
            text: I18n.l("Aucun de ses titres n’est disponible dans ton catalogue pour le moment.",
                         "None of their titles is available in your catalog right now.")
            size: 14.5
            leading: 1.4
            lines: 0
            color: C.muted
        }
    }
}
