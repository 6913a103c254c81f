import QtQuick
import Tavlo.Ui

/// A `ProgramRow`: OK plays its channel; the bell at its end is a tile of its own.
Item {
    id: row

    required property string title
    required property string channelName
    required property var start
    required property var end
    required property bool isNow
    required property bool isComing
    required property bool hasReminder
    property alias autofocus: tile.autofocus

    signal tapped()
    signal bellTapped()

    height: Ui.px(44) + 26

    TFocus {
        id: tile

        width: row.width - (row.isComing ? 60 : 0)
        height: row.height
        label: row.title
        radius: 14
        focusScale: 1.02
        onTapped: row.tapped()

        Rectangle {
            anchors.fill: parent
            radius: tile.radius
            color: tile.highlighted ? C.over(C.alpha(C.accent, 0.16), C.card) : C.alpha(C.card, 0.8)
            border.color: C.border
        }
        Rectangle {
            id: badge

            x: 16
            anchors.verticalCenter: parent.verticalCenter
            width: Ui.px(68)
            height: Ui.px(32)
            radius: 8
            color: C.alpha(row.isNow ? C.danger : C.accent, 0.16)

            TText {
                anchors.centerIn: parent
                text: row.isNow ? "LIVE" : Format.clock(row.start)
                weight: 800
                color: row.isNow ? C.danger : C.accent3
            }
        }
        Column {
            anchors { left: badge.right; right: play.left; margins: 16; verticalCenter: parent.verticalCenter }

            TText { width: parent.width; text: row.title; size: 18; weight: 700 }
            TText {
                width: parent.width
                text: row.channelName + "  ·  " + Format.clock(row.start) + " – " + Format.clock(row.end)
                size: 14
                color: C.muted
            }
        }
        Icon {
            id: play

            x: tile.width - size - 18
            anchors.verticalCenter: parent.verticalCenter
            name: "play_arrow-fill"
            size: 26
            color: tile.highlighted ? C.accent : C.muted
        }
    }
    IconButton {
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        visible: row.isComing
        style: IconButton.InRow
        icon: row.hasReminder ? "notifications_active-fill" : "notifications"
        lit: row.hasReminder
        label: I18n.l("Me rappeler", "Remind me")
        onTapped: row.bellTapped()
    }
}
