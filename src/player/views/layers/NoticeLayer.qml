import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// Why the picture keeps the viewer waiting: the account is in use elsewhere, or the source is slow.
Item {
    id: notices

    required property Player player

    readonly property Playback playback: player.session.playback

    Loader {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 96
        width: Math.min(620, parent.width - 80)
        active: notices.playback.connectionsFullText !== ""
        sourceComponent: WarningBanner {
            icon: "connected_tv"
            text: notices.playback.connectionsFullText
        }
    }

    Loader {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 96
        width: Math.min(820, parent.width - 80)
        active: notices.playback.slowNoticeShown
        sourceComponent: WarningBanner {
            icon: "hourglass_empty"
            text: I18n.l("Le chargement prend plus de temps que prévu. La lecture reprendra dès que possible.",
                         "Loading is taking longer than expected. Playback will resume as soon as possible.")
            detail: notices.playback.slowNoticeRates

            TButton {
                style: TButton.OverPicture
                height: 44
                visible: notices.player.session.info.hasVersions
                text: I18n.l("Voir les autres versions", "See other versions")
                onTapped: notices.player.leave()
            }
            IconButton {
                icon: "close"
                label: I18n.l("Fermer", "Close")
                onTapped: notices.playback.hideSlowNotice()
            }
        }
    }
}
