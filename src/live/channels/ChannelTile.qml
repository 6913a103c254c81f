import QtQuick
import Tavlo.Artwork
import Tavlo.Guide
import Tavlo.Live
import Tavlo.Ui

/// A channel in the mosaic: what is on is the largest text.
TFocus {
    id: tile

    required property LiveTv live
    required property int index
    required property string channelId
    required property string name
    required property string providerName
    required property string cover

    readonly property bool _onAir: programs.minutesLeft >= 0

    label: name
    radius: 14
    focusScale: 1.04
    onTapped: live.play(index)
    onMenu: live.showChannelMenu(index)
    onActiveFocusChanged: if (activeFocus) live.focusChannel(index)

    ChannelPrograms {
        id: programs
        channelId: tile.channelId
        count: 2
        wait: 300 + 60 * ((tile.index + 1) % 30) // a screenful doesn't ask all at once
        active: tile.visible
    }

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.highlighted ? C.over(C.alpha(C.accent, 0.16), C.surface)
                                : C.alpha(C.surface, 0.72)

        Behavior on color { ColorAnimation { duration: Motion.guide(140) } }
    }

    Item {
        anchors { fill: parent; margins: 18; topMargin: 16; bottomMargin: 14 }

        ChannelLogo {
            id: logo
            width: 56
            height: 34
            name: tile.providerName
            cover: tile.cover
            radius: 6
        }
        // Apart from the name: before Hebrew or Arabic words it would stand behind them.
        TText {
            id: number
            anchors { left: logo.right; leftMargin: 10 }
            anchors.verticalCenter: logo.verticalCenter
            text: tile.index + 1
            size: 16
            weight: 500
            color: tile.highlighted ? C.text : C.muted
        }
        FocusMarquee {
            anchors { left: number.right; leftMargin: 8; right: parent.right }
            anchors.verticalCenter: logo.verticalCenter
            visible: programs.title !== "" // else the name stands below, in the programme's place
            text: tile.name
            active: tile.highlighted
            size: 16
            weight: 500
            color: tile.highlighted ? C.text : C.muted
        }
        TText {
            anchors { top: logo.bottom; bottom: bar.top; bottomMargin: 8 }
            width: parent.width
            verticalAlignment: Text.AlignBottom
            text: programs.title || tile.name
            size: 21
            weight: 600
            lines: 2
            leading: 1.12
        }
        ProgressBar {
            id: bar
            anchors { bottom: remaining.top; bottomMargin: 6 }
            width: parent.width
            visible: tile._onAir
            value: programs.progress
        }
        TText {
            id: remaining
            anchors.bottom: parent.bottom
            visible: tile._onAir
            text: Format.timeLeft(programs.minutesLeft)
            size: 15
            color: tile.highlighted ? C.text : C.muted
        }
    }
}
