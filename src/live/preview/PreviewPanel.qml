import QtQuick
import Tavlo.Guide
import Tavlo.Live
import Tavlo.Ui

/// The focused channel: its picture, what is on now, and what follows.
Rectangle {
    id: panel

    property alias channel: picture.channel
    property alias preview: picture.preview

    readonly property ChannelPrograms programs: channel.programs

    height: Ui.px(196)
    radius: 18
    color: C.alpha(C.surface, 0.78)
    border.color: C.border

    PreviewPicture {
        id: picture
        width: Math.min(Ui.px(320), panel.width * 0.42)
        height: parent.height
        radius: panel.radius
    }

    TText {
        anchors.fill: words
        visible: !panel.channel.isSet
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        text: I18n.l("Survole une chaîne pour l'aperçu.", "Focus a channel to preview it.")
        size: 21
        lines: 2
        color: C.muted
    }

    Item {
        id: words

        anchors { fill: parent; leftMargin: picture.width + 28; rightMargin: 24 }
        visible: panel.channel.isSet

        TText {
            y: Ui.px(14)
            width: parent.width
            text: panel.channel.name
            size: 18
            weight: 600
            color: C.muted
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            visible: !panel.programs.hasNow && !panel.programs.hasNext && !panel.programs.pending
            text: I18n.l("Pas d'information EPG", "No EPG information")
            size: 21
            color: C.muted
        }

        Item {
            anchors.fill: parent
            visible: panel.programs.hasNow

            Rectangle {
                anchors.verticalCenter: since.verticalCenter
                width: 8
                height: 8
                radius: 4
                color: C.accent
            }
            TText {
                id: since
                x: 16
                y: Ui.px(42)
                text: I18n.l("MAINTENANT", "NOW") + " · " + panel.programs.time
                size: 14
                weight: 800
                tracking: 1
                color: C.accent3
            }
            TText {
                y: Ui.px(61)
                width: parent.width
                text: panel.programs.title
                size: 30
                fontSizeMode: Text.HorizontalFit
                minimumPixelSize: Ui.px(20)
                weight: 700
                tracking: -0.2
            }
            TText {
                y: Ui.px(100)
                width: parent.width
                text: panel.programs.description
                size: 17
                color: C.body
            }
            ProgressBar {
                y: Ui.px(133)
                width: parent.width
                visible: value >= 0
                value: panel.programs.progress
            }
        }

        Row {
            anchors.verticalCenter: startOver.verticalCenter
            visible: panel.programs.hasNext

            TText {
                id: then
                anchors.baseline: following.baseline
                text: I18n.l("PUIS", "NEXT")
                size: 14
                weight: 800
                tracking: 1
                color: C.muted
            }
            TText {
                id: following
                anchors.verticalCenter: bell.verticalCenter
                width: Math.min(implicitWidth, (startOver.visible ? startOver.x - 8 : words.width)
                                               - then.width - bell.width)
                leftPadding: 3
                rightPadding: 10
                // The mark keeps the time first before an Arabic title too.
                text: "\u200e · " + panel.programs.nextTime + "  ·  " + panel.programs.nextTitle
                size: 17
                color: C.muted
            }
            IconButton {
                id: bell
                width: 38
                height: 38
                opacity: enabled ? 1 : 0
                enabled: panel.channel.canRemind
                icon: panel.channel.hasReminder ? "notifications_active-fill" : "notifications"
                iconSize: 20
                color: panel.channel.hasReminder ? C.accent : highlighted ? C.text : C.muted
                label: panel.channel.hasReminder
                       ? I18n.l("Retirer le rappel", "Remove the reminder")
                       : I18n.l("Me le rappeler", "Remind me")
                onTapped: panel.channel.toggleReminder()
            }
        }
        TButton {
            id: startOver
            anchors { right: parent.right; bottom: parent.bottom; bottomMargin: Ui.px(12) }
            visible: panel.channel.canStartOver
            icon: "replay"
            text: words.width < Ui.px(440) ? "" : label
            label: I18n.l("Reprendre du début", "Start over")
            verticalPadding: 8
            horizontalPadding: 16
            ownLook: false
            onTapped: panel.channel.startOver()
        }
    }
}
