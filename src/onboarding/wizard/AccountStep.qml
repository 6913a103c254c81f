import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The offer of an account; for who comes back after signing in, its confirmation.
CentredColumn {
    id: step

    required property OnboardingWizard wizard
    readonly property bool signedIn: wizard.email !== ""

    function begin() { main.take() }

    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: step.signedIn
        name: "verified"
        size: 56
        color: "#49C6F5"
    }
    FadeSlideIn {
        width: parent.width
        gap: step.signedIn ? 16 : 0

        CentredText {
            text: step.signedIn ? I18n.l("Ton compte est prêt", "Your account is ready")
                                : I18n.l("Garde tout, sur tous tes écrans", "Keep everything, on all your screens")
            size: 26
            weight: 800
        }
    }
    CentredText {
        topPadding: 8
        text: step.wizard.email || I18n.l("Avec un compte Tavlo :", "With a Tavlo account:")
        size: 14
        color: C.muted
    }
    FadeSlideIn {
        width: Math.min(Ui.px(440), parent.width)
        visible: !step.signedIn
        gap: 20
        delay: 80

        Column {
            width: parent.width
            spacing: 12

            Benefit {
                icon: "devices"
                text: I18n.l("Ta progression et tes listes sur la TV, le téléphone et le PC",
                             "Your progress and lists on TV, phone and PC")
            }
            Benefit {
                icon: "settings_backup_restore"
                text: I18n.l("Rien de perdu si tu changes ou réinstalles un appareil",
                             "Nothing lost when you change or reinstall a device")
            }
            Benefit {
                icon: "dns"
                text: I18n.l("Tes sources ajoutées une fois, retrouvées partout",
                             "Your sources added once, found everywhere")
            }
            CentredText {
                topPadding: 6
                text: I18n.l("Gratuit · 30 secondes", "Free · 30 seconds")
                size: 13.5
                weight: 800
                tracking: 0.3
                color: C.isLight ? C.accent3 : "#49C6F5"
            }
        }
    }

    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 20
        spacing: 10

        TButton {
            id: main
            style: TButton.Neutral
            width: Math.min(Ui.px(320), step.columnWidth)
            text: step.signedIn ? I18n.l("Continuer", "Continue") : I18n.l("Créer mon compte", "Create my account")
            primary: true
            onTapped: step.signedIn ? step.wizard.go(1) : step.wizard.createAccount()
        }
        TButton {
            style: TButton.Neutral
            width: main.width
            visible: !step.signedIn
            text: I18n.l("J'ai déjà un compte", "I already have an account")
            onTapped: step.wizard.signIn()
        }
        TextLink {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !step.signedIn
            text: I18n.l("Plus tard", "Later")
            onTapped: step.wizard.skipAccount()
        }
    }

    component Benefit: Row {
        id: benefit

        property alias icon: pictogram.name
        property alias text: words.text

        width: parent.width
        spacing: 14

        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: 38
            height: 38
            radius: 11
            color: C.alpha("#3E7BFF", 0.18)
            border.color: C.alpha("#3E7BFF", 0.45)

            Icon { id: pictogram; anchors.centerIn: parent; size: 20; color: C.text }
        }
        TText {
            id: words
            anchors.verticalCenter: parent.verticalCenter
            width: benefit.width - 52
            size: 15
            weight: 600
            lines: 0
        }
    }
}
