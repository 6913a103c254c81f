import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The first thing that a new user sees, in a language that can be changed on the spot.
CentredColumn {
    id: step

    required property OnboardingWizard wizard

    function begin() { start.take() }

    spacing: 10

    TFocus {
        id: chip
        anchors.right: parent.right
        width: chipRow.width + 24
        height: chipRow.height + 14
        radius: height / 2
        ownLook: true
        focusScale: 1.05
        label: step.wizard.language
        onTapped: step.wizard.pickLanguage()

        Rectangle {
            anchors.fill: parent
            radius: chip.radius
            color: C.ink(chip.highlighted ? 0.18 : 0.06)
            border.width: chip.highlighted ? 2 : 1
            border.color: C.ink(chip.highlighted ? 1 : 0.25)
        }
        Row {
            id: chipRow
            anchors.centerIn: parent
            spacing: 6

            Icon { anchors.verticalCenter: parent.verticalCenter; name: "translate"; size: 15; color: C.text }
            TText { anchors.verticalCenter: parent.verticalCenter; text: chip.label; size: 13; weight: 700 }
            Icon { anchors.verticalCenter: parent.verticalCenter; name: "keyboard_arrow_down"; size: 17; color: C.text }
        }
    }

    Item {
        id: mark

        readonly property real breath: Perf.reduced ? 0.5 : sway.value

        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.max(120, Math.min(230, step.height - Ui.px(400))) // a low window shows the rest first
        height: width
        scale: 0.98 + 0.04 * breath

        Sway { id: sway; duration: 4000 }
        Shade {
            anchors.fill: parent
            from: Qt.point(0.5, 0.5)
            reach: 0.5
            colors: [C.alpha("#9B4DFF", 0.16 + 0.12 * mark.breath), "transparent"]
        }
        Shade {
            anchors.fill: parent
            from: Qt.point(0.5, 0.47)
            reach: 0.4
            colors: [C.alpha("#29C5E8", 0.3), "transparent"]
        }
        TavloLogo { anchors.centerIn: parent; size: 0.575 * mark.width }
    }

    CentredText {
        topPadding: 10
        text: I18n.l("Bienvenue sur Tavlo", "Welcome to Tavlo")
        size: 28
        weight: 800
    }
    CentredText {
        bottomPadding: 16
        text: I18n.l("Tes films, séries et chaînes, réunis au même endroit.",
                     "Your movies, shows and channels, all in one place.")
        color: C.muted
    }

    TButton {
        id: start
        style: TButton.Neutral
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(Ui.px(320), step.columnWidth)
        text: I18n.l("Commencer", "Get started")
        primary: true
        onTapped: step.wizard.go(1)
    }
    TButton {
        style: TButton.Neutral
        anchors.horizontalCenter: parent.horizontalCenter
        width: start.width
        visible: step.wizard.offersSignIn
        text: I18n.l("J'ai déjà un compte Tavlo", "I already have a Tavlo account")
        onTapped: step.wizard.signIn()
    }
    Grid {
        anchors.horizontalCenter: parent.horizontalCenter
        columns: step.columnWidth < Ui.px(440) ? 1 : 2
        horizontalItemAlignment: Grid.AlignHCenter
        spacing: 8

        TextLink {
            icon: "play_arrow-fill"
            text: I18n.l("Voir l'appli en 20 secondes", "See the app in 20 seconds")
            onTapped: step.wizard.openTour()
        }
        TextLink {
            icon: "settings_backup_restore"
            text: I18n.l("Importer une sauvegarde", "Import a backup")
            onTapped: step.wizard.form.importBackup()
        }
    }

    CentredText {
        topPadding: 14
        bottomPadding: 40
        text: step.wizard.footnote
        size: 11
        color: C.muted
    }
}
