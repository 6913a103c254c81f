import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// The sports section without a key: how to get one, and where to type it.
TScroll {
    id: setup

    required property Sports sports
    readonly property alias field: field

    Column {
        x: (setup.rowWidth - width) / 2
        width: Math.min(setup.rowWidth, Ui.px(800))
        spacing: 10

        CentredText {
            text: "🏟️ " + I18n.l("Suis tes sports dans Tavlo", "Follow your sports in Tavlo")
            size: 30
            weight: 800
            lines: 2
        }
        CentredText {
            text: I18n.l("Matchs à venir, équipes suivies, et les chaînes de ta playlist qui les diffusent.",
                         "Upcoming fixtures, followed teams, and the channels of your playlist that broadcast them.")
            color: C.muted
        }
        Rectangle {
            width: parent.width
            height: Math.max(steps.height, code.height) + 40
            radius: 18
            color: C.alpha(C.card, 0.8)

            Column {
                id: steps
                x: 22
                y: 20
                width: code.x - x - 22
                spacing: 10

                TText {
                    width: parent.width
                    text: I18n.l("OBTENIR TA CLÉ (≈ 2 MINUTES, UNE SEULE FOIS)", "GET YOUR KEY (≈ 2 MINUTES, ONE TIME)")
                    size: 13
                    weight: 800
                    tracking: 1
                    lines: 2
                    color: C.accent3
                }
                Repeater {
                    model: [
                        I18n.l("Avec ton téléphone, scanne le QR code ci-contre (ou va sur %1).",
                               "With your phone, scan the QR code (or go to %1).").arg(setup.sports.domain),
                        I18n.l("Crée un compte GRATUIT (« Sign Up » en haut du site) — une adresse e-mail suffit.",
                               "Create a FREE account (“Sign Up” at the top of the site) — an e-mail address is enough."),
                        I18n.l("Ouvre ta page de profil : ta clé s'affiche sous « API Key » (ex. %1 pour un compte gratuit).",
                               "Open your profile page: your key shows under “API Key” (e.g. %1 for a free account).").arg(setup.sports.freeKey),
                        I18n.l("Reviens ici et tape-la dans le champ ci-dessous, puis « Activer ». C'est tout !",
                               "Come back here, type it in the field below, then “Activate”. That's it!")
                    ]

                    TText {
                        id: step

                        required property int index
                        required property string modelData

                        width: steps.width
                        height: Math.max(26, implicitHeight)
                        leftPadding: 38
                        verticalAlignment: Text.AlignVCenter
                        text: modelData
                        lines: 0

                        Rectangle {
                            anchors.verticalCenter: parent.verticalCenter
                            width: 26
                            height: 26
                            radius: 13
                            color: C.alpha(C.accent, 0.22)

                            TText { anchors.centerIn: parent; text: step.index + 1; size: 13; weight: 800; color: C.accent3 }
                        }
                    }
                }
                TText {
                    width: parent.width
                    text: I18n.l("Bon à savoir : la clé n'est qu'un passe d'accès aux données des matchs — ton compte et tes équipes suivies restent dans Tavlo. La clé gratuite (%1, commune à tous) couvre le FOOTBALL ; la clé premium (personnelle) ouvre tous les sports : F1, UFC, NBA…",
                                 "Good to know: the key is just a data-access pass — your account and followed teams live in Tavlo. The free key (%1, shared by everyone) covers SOCCER; the premium (personal) key unlocks every sport: F1, UFC, NBA…").arg(setup.sports.freeKey)
                    size: 13
                    color: C.muted
                    lines: 0
                }
            }
            Column {
                id: code
                anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
                spacing: 6

                Rectangle {
                    width: 152
                    height: 152
                    radius: 12
                    color: "white"

                    QrCode { anchors { fill: parent; margins: 10 } text: "https://www." + setup.sports.domain }
                }
                TText { anchors.horizontalCenter: parent.horizontalCenter; text: setup.sports.domain; size: 12.5; color: C.muted }
            }
        }
        Row {
            width: parent.width
            topPadding: 6
            spacing: 12

            TvInput {
                id: field

                property string typed

                width: parent.width - activate.width - 12
                icon: "key"
                hint: I18n.l("Ta clé TheSportsDB", "Your TheSportsDB key")
                autofocus: true
                value: typed
                onEdited: text => typed = text
                onAccepted: if (!activate.inert) activate.take()
            }
            TButton {
                id: activate
                anchors.verticalCenter: field.verticalCenter
                icon: "check"
                text: I18n.l("Activer", "Activate")
                color: C.accent
                busy: setup.sports.testsKey
                inert: busy || field.typed.trim() === ""
                onTapped: setup.sports.activate(field.typed)
            }
        }
        TText {
            width: parent.width
            visible: setup.sports.keyFailed
            text: I18n.l("Clé refusée ou service injoignable — vérifie-la.", "Key rejected or service unreachable — check it.")
            color: C.warning
            lines: 2
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: I18n.l("Utiliser la clé gratuite (football uniquement)", "Use the free key (soccer only)")
            onTapped: setup.sports.activate(setup.sports.freeKey)
        }
    }
}
