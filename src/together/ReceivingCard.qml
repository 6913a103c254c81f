import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// The code under which this device receives.
Rectangle {
    id: card

    height: column.height + 48
    radius: 14
    color: C.surface
    border.color: C.alpha(C.accent, 0.5)

    Column {
        id: column
        x: 24
        y: 24
        width: card.width - 48
        spacing: 14

        CentredText {
            text: I18n.l("Cet appareil reçoit — code :", "This device is receiving — code:")
            size: 17
            weight: 600
            lines: 2
        }
        RoomCode { width: parent.width; text: DevicePairing.code }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 146
            height: 146
            radius: 8
            color: "white"

            QrCode { anchors.fill: parent; anchors.margins: 8; text: "tavlo-pair:" + DevicePairing.code }
        }
        CentredText {
            text: I18n.l("Sur ton téléphone, dans Tavlo : Paramètres → Profil et langue → Appareils & foyer → Télécommande, puis tape ce code.",
                         "On your phone, in Tavlo: Settings → Profile & language → Devices & household → Remote, then type this code.")
            color: C.muted
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: I18n.l("Ne plus recevoir", "Stop receiving")
            onTapped: DevicePairing.stop()
        }
    }
}
