import QtQuick
import Tavlo.Ui

TScroll {
    id: form

    property string user
    property string password
    property string look: "dark"
    property bool clock: true

    leftMargin: Math.max(48, (width - 720) / 2)
    rightMargin: leftMargin
    bottomMargin: 36
    fade: 32

    Column {
        width: form.rowWidth
        spacing: 8

        ListRow { width: parent.width; heading: true; text: I18n.l("Compte", "Account") }
        TvInput {
            width: parent.width
            icon: "person"
            hint: I18n.l("Identifiant", "Username")
            value: form.user
            onEdited: text => form.user = text
        }
        TvInput {
            width: parent.width
            icon: "lock"
            hint: I18n.l("Mot de passe", "Password")
            obscure: true
            value: form.password
            onEdited: text => form.password = text
        }

        ListRow { width: parent.width; heading: true; text: I18n.l("Affichage", "Display") }
        ChoiceRow {
            width: parent.width
            text: I18n.l("Apparence", "Appearance")
            options: [{ code: "dark", icon: "dark_mode", text: I18n.l("Sombre", "Dark") },
                      { code: "light", icon: "light_mode", text: I18n.l("Clair", "Light") }]
            current: form.look
            onChosen: code => form.look = code
        }
        SwitchRow {
            width: parent.width
            text: I18n.l("Afficher l'horloge", "Show clock")
            checked: form.clock
            onToggled: on => form.clock = on
        }
        AutoScrollingText {
            x: 20
            width: parent.width - 40
            label: "Synopsis"
            maxLines: 3
            size: 15
            text: ("A retired mountain guide walks back into the fog for the one climber she could "
                   + "not bring home. ").repeat(8)
        }

        Row {
            topPadding: 12
            spacing: 12

            TButton {
                text: I18n.l("Renommer", "Rename")
                icon: "edit"
                color: C.accent
                onTapped: Pages.show("prompt", { title: text, value: form.user },
                                     name => form.user = name ?? form.user)
            }
            TButton {
                text: I18n.l("Supprimer", "Delete")
                icon: "delete"
                onTapped: Pages.show("confirm", {
                    title: I18n.l("Supprimer cette source ?", "Delete this source?"),
                    text: form.user, yes: text, danger: true
                }, yes => { if (yes) form.remove() })
            }
        }
    }

    function remove() {
        const before = user
        user = ""
        Pages.show("toast", { text: I18n.l("Source supprimée", "Source deleted"),
                              action: I18n.l("Rétablir", "Undo") },
                   undo => { if (undo) form.user = before })
    }
}
