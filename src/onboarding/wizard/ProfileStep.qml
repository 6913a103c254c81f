import QtQuick
import Tavlo.Artwork
import Tavlo.Onboarding
import Tavlo.Ui

/// A name and a character for the first profile, and on request a profile for a child.
CentredColumn {
    id: step

    required property FirstProfile profile
    readonly property real fieldWidth: Math.min(Ui.px(400), columnWidth)

    function begin() { name.take() }

    ornament: FadeSlideIn {
        ProfileAvatar { avatar: step.profile.avatar; name: step.profile.name; size: 96; radius: 26 }
    }
    FadeSlideIn {
        width: parent.width
        gap: 14
        delay: 70
        CentredText { text: I18n.l("Qui regarde ?", "Who's watching?"); size: 26; weight: 800 }
    }
    FadeSlideIn {
        width: parent.width
        gap: 6
        delay: 150
        CentredText {
            text: I18n.l("Choisis ton personnage et donne un prénom à ton espace.",
                         "Choose your character and give your space a name.")
            color: C.muted
        }
    }
    FadeSlideIn {
        width: step.fieldWidth
        gap: 18
        delay: 210
        enabled: !step.profile.busy

        Column {
            width: parent.width
            spacing: 14

            TvInput {
                id: name
                width: parent.width
                icon: "person"
                hint: I18n.l("Ton prénom", "Your first name")
                maxLength: 32
                value: step.profile.name
                onEdited: text => step.profile.name = text
            }
            ProfileAvatarPicker {
                width: parent.width
                compact: true
                selected: step.profile.avatar
                onChosen: address => step.profile.avatar = address
            }
            TButton {
                width: parent.width
                icon: step.profile.addKids ? "check_box-fill" : "check_box_outline_blank"
                text: I18n.l("Ajouter aussi un profil enfant", "Also add a kids profile")
                textSize: 15
                color: step.profile.addKids ? C.accent : "transparent"
                onTapped: step.profile.addKids = !step.profile.addKids
            }
            Column {
                width: parent.width
                visible: step.profile.addKids
                spacing: 10

                TvInput {
                    width: parent.width
                    icon: "child_care"
                    hint: I18n.l("Prénom de l'enfant", "Kid's first name")
                    maxLength: 32
                    value: step.profile.kidName
                    onEdited: text => step.profile.kidName = text
                }
                TvInput {
                    width: parent.width
                    icon: "lock"
                    hint: I18n.l("PIN parent (4-6 chiffres, optionnel)", "Parent PIN (4-6 digits, optional)")
                    obscure: true
                    keyboardType: Qt.ImhDigitsOnly
                    value: step.profile.pin
                    onEdited: text => step.profile.pin = text
                }
                CentredText {
                    text: I18n.l("Le profil enfant voit les chaînes pour enfants, et les films et séries hors des catégories fermées. Le PIN protège le passage aux profils adultes.",
                                 "The kids profile sees children's channels, and films and series outside closed categories. The PIN guards switching to adult profiles.")
                    size: 12
                    color: C.muted
                }
            }
        }
    }
    FadeSlideIn {
        width: step.fieldWidth
        gap: 16
        delay: 260

        TButton {
            style: TButton.Neutral
            width: parent.width
            text: step.profile.busy ? I18n.l("Enregistrement…", "Saving…") : I18n.l("Continuer", "Continue")
            primary: true
            verticalPadding: 15
            inert: step.profile.busy
            onTapped: step.profile.save()
        }
    }
}
