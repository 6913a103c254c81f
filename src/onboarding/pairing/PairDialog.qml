import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The page "phone_pairing": answers with the source that the phone has sent.
DialogPage {
    id: page

    readonly property bool expired: pairing.state === PhonePairing.Expired
    readonly property bool over: expired || pairing.state === PhonePairing.Failed

    cardWidth: 420
    onClosed: pairing.cancel()
    onOverChanged: if (over) Qt.callLater(() => again.take())

    buttons: [
        TButton {
            id: again
            visible: page.over
            text: I18n.l("Nouveau code", "New code")
            color: C.accent
            onTapped: pairing.start()
        },
        TButton { text: I18n.l("Annuler", "Cancel"); autofocus: true; onTapped: page.close() }
    ]

    PhonePairing {
        id: pairing
        onReceived: source => page.close(source)
    }

    CentredText { text: I18n.l("Configure depuis ton téléphone", "Set up from your phone"); size: 20; weight: 800 }
    CentredText {
        visible: pairing.state === PhonePairing.Failed
        text: I18n.l("Impossible de contacter le serveur. Réessaie.", "Could not reach the server. Try again.")
        size: 14
        color: C.danger
    }
    Item {
        width: parent.width
        height: 84
        visible: pairing.state === PhonePairing.Asking

        Spinner { anchors.centerIn: parent }
    }
    Column {
        width: parent.width
        visible: page.expired || pairing.state === PhonePairing.Waiting
        spacing: 6

        CentredText { text: I18n.l("Sur ton téléphone, ouvre", "On your phone, open"); size: 13.5; color: C.muted }
        CentredText { bottomPadding: 8; text: pairing.shortAddress; size: 17; weight: 800; tracking: 0.4 }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 160
            height: 160
            radius: 12
            opacity: page.expired ? 0.15 : 1

            QrCode { anchors.fill: parent; anchors.margins: 10; text: pairing.address }
        }
        CentredText { topPadding: 8; text: I18n.l("et entre ce code :", "and enter this code:"); size: 13.5; color: C.muted }
        CentredText { text: page.expired ? "· · · · · ·" : pairing.code; size: 34; weight: 800; tracking: 10 }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 10

            Spinner { anchors.verticalCenter: parent.verticalCenter; visible: !page.expired; size: 14 }
            TText {
                text: page.expired ? I18n.l("Code expiré.", "Code expired.")
                                   : I18n.l("En attente du téléphone…", "Waiting for the phone…")
                size: 13.5
                color: page.expired ? C.danger : C.muted
            }
        }
    }
}
