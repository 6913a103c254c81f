import QtQuick
import Tavlo.Artwork
import Tavlo.Guide
import Tavlo.Live
import Tavlo.Ui

/// A channel in the list: number, logo, name and what is on, then its small buttons.
Item {
    id: row

    required property LiveTv live
    required property int index
    required property string channelId
    required property string name
    required property string providerName
    required property string cover
    required property bool hasArchive
    required property bool isFavorite

    readonly property bool _narrow: width < 640
    /// What is on stands below the name, where both beside each other would be cut to a few letters.
    readonly property bool _stacked: !_narrow && width < Ui.px(800)
    readonly property Item _afterReplay: live.channels.isFavorites ? up : heart
    readonly property bool _holdsFocus: main.activeFocus || replay.activeFocus || up.activeFocus
                                        || heart.activeFocus

    on_HoldsFocusChanged: if (_holdsFocus) live.focusChannel(index)

    ChannelPrograms {
        id: programs
        channelId: row.channelId
        active: row.visible && !row._narrow
    }

    Rectangle {
        anchors.fill: parent
        radius: main.radius
        color: C.alpha(C.surface, 0.58)
    }

    TFocus {
        id: main

        // The places of buttons that this row lacks stay free, so that all rows line up.
        width: (row.live.channels.hasReplays ? replay.x : row._afterReplay.x) - 8
        height: parent.height
        label: row.name
        radius: 14
        onTapped: row.live.play(row.index)
        onMenu: row.live.showChannelMenu(row.index)

        Rectangle {
            anchors.fill: parent
            radius: main.radius
            color: C.over(C.alpha(C.accent, 0.16), C.surface)
            opacity: main.highlighted ? 1 : 0

            Behavior on opacity { NumberAnimation { duration: Perf.anim(120) } }
        }
        TText {
            id: number
            x: 12
            width: Math.max(Ui.px(42), implicitWidth)
            anchors.verticalCenter: parent.verticalCenter
            horizontalAlignment: Text.AlignHCenter
            elide: Text.ElideNone
            text: row.index + 1
            size: row.index < 999 ? 18 : 14
            weight: 600
            color: main.highlighted ? C.text : C.muted
        }
        ChannelLogo {
            id: logo
            x: number.x + number.width + 7
            width: 46
            height: 32
            anchors.verticalCenter: parent.verticalCenter
            name: row.providerName
            cover: row.cover
            radius: 6
        }
        FocusMarquee {
            id: title
            x: logo.x + logo.width + 18
            // The same in all rows, so that the programmes line up.
            width: row._narrow || row._stacked ? play.x - x - 8 : Math.max(Ui.px(200), main.width * 0.27)
            anchors { verticalCenter: parent.verticalCenter; verticalCenterOffset: row._stacked ? -now.height / 2 : 0 }
            text: row.name
            size: row._narrow ? 17 : 21
            weight: 600
            active: main.activeFocus
        }
        Rectangle {
            id: now

            readonly property real inset: row._stacked ? 0 : 17
            /// In a gap of the guide the next programme stands here, without the sign of what is on.
            readonly property bool isKnown: programs.hasNow || programs.hasNext

            x: row._stacked ? title.x : title.x + title.width + 16
            width: play.x - x - (row._stacked ? 8 : 22)
            height: Ui.px(row._stacked ? 24 : 43)
            anchors { verticalCenter: parent.verticalCenter; verticalCenterOffset: row._stacked ? title.height / 2 : 0 }
            visible: !row._narrow && !programs.pending
            radius: 10
            color: "transparent"
            border.width: row._stacked ? 0 : 1
            border.color: C.alpha(C.accent, !programs.hasNow ? 0 : main.highlighted ? 0.55 : 0.22)

            Rectangle {
                x: now.inset
                width: 8
                height: 8
                anchors.verticalCenter: parent.verticalCenter
                visible: programs.hasNow
                radius: 4
                color: C.accent
            }
            TText {
                x: now.inset + 20
                anchors.verticalCenter: parent.verticalCenter
                text: programs.hasNow ? programs.time : programs.nextTime
                size: row._stacked ? 17 : 20
                weight: 600
                color: programs.hasNow ? C.accent3 : C.muted
            }
            TText {
                x: now.inset + (now.isKnown ? 34 + Ui.px(row._stacked ? 49 : 58) : 0)
                width: parent.width - x - (row._stacked ? 0 : 12)
                anchors.verticalCenter: parent.verticalCenter
                text: programs.hasNow ? programs.title
                    : programs.hasNext ? programs.nextTitle
                                       : I18n.l("Pas d'information", "No information")
                size: now.isKnown && !row._stacked ? 20 : 17
                color: programs.hasNow ? C.text : C.muted
            }
        }
        Icon {
            id: play
            x: parent.width - width - (row._narrow ? 8 : 22)
            anchors.verticalCenter: parent.verticalCenter
            name: "play_arrow-fill"
            size: row.width < 480 ? 0 : 28 // there the name needs the room
            color: main.highlighted ? C.accent : C.muted
        }
    }

    IconButton {
        id: replay
        anchors.verticalCenter: parent.verticalCenter
        style: IconButton.InRow
        x: row._afterReplay.x - width - 8
        visible: row.hasArchive
        icon: "history"
        label: I18n.l("Replay", "Replay")
        showsLabel: row.width > Ui.px(1000) // below that, what is on needs the room
        onTapped: row.live.showCatchup(row.index)
    }
    IconButton {
        id: up
        anchors.verticalCenter: parent.verticalCenter
        style: IconButton.InRow
        x: heart.x - width - 4
        // It stays under the thumb at the top, or one press too many would hit the heart.
        visible: row.live.channels.isFavorites && (row.index > 0 || Pages.top?.focusedTile === up)
        opacity: row.index > 0 ? 1 : 0.5
        icon: "arrow_upward"
        label: I18n.l("Monter", "Move up")
        allowRepeat: true
        onTapped: row.live.channels.moveFavorite(row.index, row.index - 1)
    }
    IconButton {
        id: heart
        anchors.verticalCenter: parent.verticalCenter
        style: IconButton.InRow
        x: row.width - width - (row._narrow ? 4 : 16)
        icon: row.isFavorite ? "favorite-fill" : "favorite"
        label: row.isFavorite ? I18n.l("Retirer des favoris", "Remove from favorites")
                              : I18n.l("Ajouter aux favoris", "Add to favorites")
        lit: row.isFavorite
        onTapped: row.live.toggleFavorite(row.index)
    }
}
