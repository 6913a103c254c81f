import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// Why nothing plays, and what can be done about it.
Rectangle {
    id: error

    required property Player player

    readonly property Playback playback: player.session.playback
    readonly property PlaybackTrouble trouble: playback.trouble

    component Sentence: TText {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Ui.px(560)
        horizontalAlignment: Text.AlignHCenter
        lines: 0
    }

    color: "#05080F"

    NetImage {
        anchors.fill: parent
        url: error.player.session.info.cover
        pictureWidth: 200
        blur: 10
    }
    Shade { anchors.fill: parent; colors: [C.alpha("#05080F", 0.85), C.alpha("#05080F", 0.88)] }

    Column {
        anchors.centerIn: parent
        width: Math.max(Ui.px(560), buttons.width)
        spacing: 12
        scale: Math.min(1, (error.width - 40) / width, (error.height - 24) / height)

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "videocam_off"
            filled: true
            size: 54
            color: "#F59E0B"
        }
        // Who zaps didn't choose the channel by its name.
        Sentence {
            visible: error.playback.isLive
            text: error.player.session.info.title
            size: 16
            weight: 700
            lines: 1
            color: C.alpha("white", 0.7)
        }
        Sentence { text: error.trouble.title; size: 22; weight: 900; color: "white" }
        Sentence { text: error.trouble.detail; size: 14.5; leading: 1.45; color: C.muted }
        Sentence {
            visible: text !== ""
            text: error.trouble.lastError
            size: 11.5
            lines: 2
            color: C.alpha("white", 0.35)
        }

        Row {
            id: buttons
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 14
            spacing: 14

            TButton {
                style: TButton.OverPicture
                primary: true
                autofocus: true
                icon: "refresh"
                text: I18n.l("Réessayer", "Try again")
                onTapped: error.playback.retry()
            }
            TButton {
                style: TButton.OverPicture
                visible: text !== ""
                icon: "stop-fill"
                text: error.trouble.takeLineText
                onTapped: error.trouble.takeLine()
            }
            TButton {
                style: TButton.OverPicture
                visible: error.trouble.rescueName !== ""
                icon: "swap_horiz"
                text: I18n.l("Lire sur %1", "Play on %1").arg(error.trouble.rescueName)
                onTapped: error.trouble.playRescue()
            }
            TButton {
                style: TButton.OverPicture
                visible: error.playback.externalAvailable
                icon: "open_in_new"
                text: I18n.l("Autre lecteur", "Other player")
                onTapped: error.playback.openExternal()
            }
            TButton {
                style: TButton.OverPicture
                icon: "arrow_back"
                text: error.player.session.info.hasVersions
                       ? I18n.l("Autres versions", "Other versions") : I18n.l("Retour", "Back")
                onTapped: error.player.leave()
            }
        }
    }
}
