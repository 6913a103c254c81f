import QtQuick
import Tavlo.Artwork
import Tavlo.Cards
import Tavlo.Ui

/// A `ProgramRow`. Its play sign or bell tells what OK does.
SmallCard {
    id: card

    required property string title
    required property var channel
    required property string channelName
    required property var start
    required property bool isNow
    required property bool isComing
    required property real progress
    required property bool hasReminder

    label: title
    debugLabel: "program-card"

    ChannelLogo {
        id: logo

        x: 14
        y: 12
        width: 44
        height: 28
        name: card.channel.name
        cover: card.channel.cover
        pictureWidth: 144
        textSize: 10
        radius: 5
    }
    TText {
        anchors { left: logo.right; right: sign.left; margins: 10; verticalCenter: logo.verticalCenter }
        text: card.channelName
        size: 13.5
        color: C.muted
    }
    Icon {
        id: sign

        x: card.width - size - 12
        anchors.verticalCenter: logo.verticalCenter
        size: 20
        name: !card.isComing ? "play_arrow-fill" : card.hasReminder ? "notifications_active-fill" : "notifications"
        color: card.isComing && card.hasReminder ? C.accent : C.muted
    }
    TText { id: heading; x: 14; y: 46; width: card.width - 28; text: card.title; size: 17; weight: 700 }
    TText {
        id: when

        x: 14
        y: heading.y + heading.height + 2
        text: (card.isNow ? I18n.l("En cours", "Now") : Format.day(card.start)) + " · " + Format.clock(card.start)
        size: 13.5
        weight: card.isNow ? 700 : 500
        color: card.isNow ? C.accent3 : C.muted
    }
    ProgressBar {
        anchors { left: when.right; right: heading.right; leftMargin: 10; verticalCenter: when.verticalCenter }
        visible: card.isNow
        value: card.progress
    }
}
