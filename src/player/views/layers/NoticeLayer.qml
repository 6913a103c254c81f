import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// Why the picture keeps the viewer waiting: the account is in use elsewhere, the source is slow, or
/// the network is away.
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
        active: notices.playback.networkAway
        sourceComponent: WarningBanner {
            icon: "wifi_off"
            text: I18n.l("Ton réseau est coupé. La lecture reprendra toute seule dès son retour.",
                         "Your network is down. Playback will go on by itself once it is back.")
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
