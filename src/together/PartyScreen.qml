import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// The page "party": all that two devices do together.
TitledPage {
    id: page

    readonly property bool wide: width >= 1000

    title: I18n.l("Appareils & foyer", "Devices & household")

    DevicesHub { id: hub }

    TScroll {
        id: scroll
        anchors.fill: parent
        leftMargin: Responsive.pageInset
        rightMargin: Responsive.pageInset

        // The code stands beside the actions where there is room, else above them.
        Grid {
            id: grid
            width: scroll.rowWidth
            columns: page.wide ? 2 : 1
            layoutDirection: Qt.RightToLeft
            spacing: 24

            ReceivingCard {
                id: card
                width: page.wide ? 400 : grid.width
                visible: DevicePairing.code !== ""
            }
            Column {
                id: actions
                width: grid.width - (page.wide && DevicePairing.code !== "" ? card.width + grid.spacing : 0)
                spacing: 12

                TText {
                    width: actions.width
                    visible: text !== ""
                    text: DevicePairing.status
                    size: 16
                    color: C.warning
                }
                HubTile {
                    width: actions.width
                    icon: "connected_tv"
                    label: I18n.l("Recevoir (appairer cette TV)", "Receive (pair this TV)")
                    subtitle: I18n.l("Affiche un code — le téléphone pourra caster et servir de télécommande.",
                                     "Shows a code — the phone can cast and act as a remote.")
                    autofocus: true
                    onTapped: DevicePairing.receive()
                }
                HubTile {
                    width: actions.width
                    icon: "settings_remote"
                    label: I18n.l("Télécommande (piloter la TV)", "Remote (drive the TV)")
                    subtitle: I18n.l("Tape le code affiché sur la TV et pilote-la depuis ici.",
                                     "Type the TV's code and drive it from here.")
                    onTapped: hub.openRemote()
                }
                HubTile {
                    width: actions.width
                    visible: hub.offersParty
                    icon: "group"
                    label: I18n.l("Rejoindre une watch party", "Join a watch party")
                    subtitle: I18n.l("Lecture synchronisée avec l'hôte (même compte/source recommandé).",
                                     "Playback synced with the host (same account/source recommended).")
                    onTapped: hub.joinParty()
                }
                HubTile {
                    width: actions.width
                    icon: "favorite"
                    label: I18n.l("Soirée à deux — lancer", "Movie match — start")
                    subtitle: I18n.l("Chacun vote sur ~20 affiches depuis son téléphone ; le premier film aimé des deux gagne.",
                                     "Each phone votes on ~20 posters; the first title both like wins.")
                    onTapped: hub.openMatch(true)
                }
                HubTile {
                    width: actions.width
                    icon: "mail"
                    label: I18n.l("Soirée à deux — rejoindre", "Movie match — join")
                    subtitle: I18n.l("Tape le code affiché sur l'autre appareil.",
                                     "Type the code shown on the other device.")
                    onTapped: hub.openMatch(false)
                }
            }
        }
    }
}
