import QtQuick
import Tavlo.Ui

/// One episode: its still, name, facts and synopsis, and how far it was watched.
TFocus {
    id: tile

    /// A row of `SeasonList.episodes`.
    property var episode

    label: "E" + episode.number + " " + episode.name
    implicitHeight: Math.max(86, Ui.px(76)) + 20
    radius: 14

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.highlighted ? C.surface : C.alpha(C.card, 0.8)
        border.color: C.border
    }
    NetImage {
        id: still

        x: 10
        anchors.verticalCenter: parent.verticalCenter
        width: 152
        height: 86
        radius: 10
        url: tile.episode.still
        pictureWidth: 200
        placeholder: Skeleton { radius: 10 }
        fallback: Rectangle {
            radius: 10
            color: C.ink(0.06)

            Icon { anchors.centerIn: parent; name: "movie"; color: C.ink(0.2) }
        }

        Rectangle {
            x: 6
            y: 6
            width: number.width + 14
            height: number.height + 4
            radius: 7
            color: C.alpha("black", 0.66)

            TText { id: number; anchors.centerIn: parent; text: tile.episode.number; size: 12; weight: 700; color: "white" }
        }
        Rectangle {
            anchors.centerIn: parent
            visible: tile.highlighted
            width: 34
            height: 34
            radius: 17
            color: C.alpha("black", 0.5)
            border { width: 1.5; color: C.alpha("white", 0.7) }

            Icon { anchors.centerIn: parent; name: "play_arrow-fill"; size: 22; color: "white" }
        }
        ProgressBar {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; leftMargin: 6; rightMargin: 6 }
            height: 3
            visible: value > 0
            value: tile.episode.progress
            fill: C.accent3
            color: C.alpha("white", 0.24)
        }
    }
    Column {
        id: words

        anchors { left: still.right; right: parent.right; margins: 12; verticalCenter: parent.verticalCenter }
        spacing: 3

        Row {
            spacing: 8

            TText {
                id: code

                anchors.verticalCenter: parent.verticalCenter
                text: "E" + tile.episode.number
                size: 13.5
                weight: 700
                color: C.accent3
            }
            FocusMarquee {
                width: Math.min(implicitWidth, words.width - code.width - mark.width - 16)
                text: tile.episode.name
                weight: 600
                active: tile.activeFocus
            }
            TText {
                id: mark

                anchors.verticalCenter: parent.verticalCenter
                leftPadding: tile.episode.seen ? 18 : 0
                text: tile.episode.seen ? I18n.l("Vu", "Watched")
                    : tile.episode.progress > 0 ? I18n.l("Reprendre", "Resume") : ""
                size: 11.5
                weight: 700
                color: tile.episode.seen ? C.muted : C.accent3

                Icon { anchors.verticalCenter: parent.verticalCenter; visible: tile.episode.seen; name: "check"; size: 15; color: C.muted }
            }
        }
        Row {
            visible: tile.episode.rating !== "" || tile.episode.facts !== ""

            TText {
                visible: text !== ""
                leftPadding: 16
                text: tile.episode.rating
                size: 11.5
                weight: 700
                color: C.gold

                Icon { anchors.verticalCenter: parent.verticalCenter; name: "star-fill"; size: 14; color: C.gold }
            }
            TText {
                width: words.width - x
                visible: tile.episode.facts !== ""
                text: (tile.episode.rating !== "" ? "  ·  " : "") + tile.episode.facts
                size: 11.5
                color: C.muted
            }
        }
        TText {
            width: words.width
            visible: text !== ""
            text: tile.episode.synopsis
            size: 12.5
            leading: 1.35
            lines: 2
            color: C.body
        }
    }
}
