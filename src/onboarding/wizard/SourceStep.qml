import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The last step: the type of the subscription, its address and its login.
CentredColumn {
    id: step

    required property OnboardingWizard wizard
    readonly property SourceForm form: wizard.form

    function begin() { fields.take() }

    FadeSlideIn {
        width: parent.width
        CentredText { text: I18n.l("Ajoute ta source", "Add your source"); size: 24; weight: 800 }
    }
    FadeSlideIn {
        width: parent.width
        height: gap + Math.max(note.height, Ui.px(36))
        gap: 6
        delay: 50

        CentredText {
            id: note
            size: 12.5
            leading: 1.35
            color: C.muted
            text: step.form.type === SourceForm.Xtream
                  ? I18n.l("Le plus courant : une adresse de serveur, un identifiant et un mot de passe, donnés par ton fournisseur (souvent par e-mail). Tu peux aussi coller son lien complet (…get.php?username=…) : on remplit les champs pour toi.",
                           "The most common: a server address, a username and a password from your provider (often by email). You can also paste its full link (…get.php?username=…): we fill in the fields for you.")
                  : step.form.type === SourceForm.Stalker
                    ? I18n.l("Pour les abonnements de boîtier MAG : l'URL du portail et l'adresse MAC déclarée chez ton fournisseur.",
                             "For MAG box subscriptions: the portal URL and the MAC address registered with your provider.")
                    : I18n.l("Un seul lien, souvent terminé par .m3u ou contenant get.php. Colle-le tel quel.",
                             "A single link, often ending in .m3u or containing get.php. Paste it as is.")
        }
    }

    FadeSlideIn {
        gap: 14
        delay: 70
        enabled: !step.form.busy

        FocusRegion {
            implicitWidth: types.width
            implicitHeight: types.height
            entry: types.children[step.form.type]

            Flow {
                id: types
                width: Math.min(step.columnWidth, Math.ceil(panel.width + playlist.width + portal.width) + 2 * spacing)
                spacing: 8

                TypeButton { id: panel; text: "Xtream Codes"; type: SourceForm.Xtream }
                TypeButton { id: playlist; text: "M3U / M3U8"; type: SourceForm.M3u }
                TypeButton { id: portal; text: "Stalker Portal"; type: SourceForm.Stalker }
            }
        }
    }
    FadeSlideIn {
        width: parent.width
        visible: step.wizard.offersPhone
        gap: 12
        delay: 70

        TButton {
            style: TButton.Neutral
            width: parent.width
            text: I18n.l("Configurer depuis le téléphone", "Set up from your phone")
            enabled: !step.form.busy
            onTapped: step.wizard.pairFromPhone()
        }
    }
    FadeSlideIn {
        width: parent.width
        gap: 18
        delay: 90
        SourceFields { id: fields; width: parent.width; form: step.form }
    }
    FadeSlideIn {
        width: parent.width
        gap: 14
        delay: 170

        TButton {
            style: TButton.Neutral
            width: parent.width
            text: step.form.busy ? I18n.l("Connexion…", "Connecting…") : I18n.l("Entrer dans Tavlo", "Enter Tavlo")
            primary: true
            verticalPadding: 16
            inert: step.form.busy
            onTapped: step.form.submit()
        }
    }

    // A type with fewer fields leaves its room below, so that the buttons above stay in place.
    Item {
        width: 1
        height: step.form.type === SourceForm.Xtream ? 0 : fields.lineHeight
    }

    component TypeButton: TButton {
        required property int type

        style: TButton.Neutral
        primary: step.form.type === type
        verticalPadding: 10
        onTapped: step.form.type = type
    }
}
