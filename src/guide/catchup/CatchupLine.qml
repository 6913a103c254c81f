import QtQuick
import Tavlo.Ui

/// A programme of the catch-up list, under the heading of its day if it is that day's first.
Column {
    id: line

    required property string day
    required property string times
    required property string title
    required property string description

    signal chosen()

    TText {
        visible: line.day !== ""
        topPadding: 12
        bottomPadding: 10
        leftPadding: 4
        text: line.day
        size: 13
        weight: 800
        tracking: 1.2
        color: C.muted
    }

    TFocus {
        id: card
        width: line.width
        height: Ui.px(68)
        radius: 14
        label: line.title
        onTapped: line.chosen()

        Rectangle {
            anchors.fill: parent
            radius: card.radius
            color: card.highlighted ? C.over(C.alpha(C.accent, 0.16), C.surface) : C.surface
            border.color: C.border
        }
        TText {
            id: clock
            x: 20
            width: Ui.px(128)
            anchors.verticalCenter: parent.verticalCenter
            text: line.times
            size: 16
            weight: 600
            color: card.highlighted ? C.accent3 : C.muted
        }
        Column {
            x: clock.x + clock.width
            width: play.x - x - 16
            anchors.verticalCenter: parent.verticalCenter
            spacing: 1

            TText {
                width: parent.width
                text: line.title
                size: 19
                weight: 600
            }
            TText {
                width: parent.width
                visible: text !== ""
                text: line.description
                size: 14
                color: C.muted
            }
        }
        Icon {
            id: play
            x: parent.width - width - 20
            anchors.verticalCenter: parent.verticalCenter
            name: "play_arrow-fill"
            size: 28
            color: card.highlighted ? C.accent : C.muted
        }
    }
}
