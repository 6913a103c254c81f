import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The fields that a `SourceForm` needs for its type of source, and below them what it has to say.
Column {
    id: fields

    required property SourceForm form
    /// The room of one field.
    readonly property real lineHeight: address.height + spacing

    function take() { address.take() }

    spacing: 12
    enabled: !form.busy
    opacity: enabled ? 1 : 0.6

    TvInput {
        id: address
        width: parent.width
        icon: "link"
        hint: fields.form.type === SourceForm.Xtream
              ? I18n.l("URL du serveur (http://host:port)", "Server URL (http://host:port)")
              : fields.form.type === SourceForm.Stalker
                ? I18n.l("URL du portail (http://host/c/)", "Portal URL (http://host/c/)")
                : I18n.l("URL de la playlist M3U (http://…)", "M3U playlist URL (http://…)")
        keyboardType: Qt.ImhUrlCharactersOnly
        value: fields.form.address
        revision: fields.form.revision
        onEdited: text => fields.form.address = text
    }
    TvInput {
        width: parent.width
        visible: fields.form.type === SourceForm.Xtream
        icon: "person"
        hint: I18n.l("Nom d'utilisateur", "Username")
        value: fields.form.user
        revision: fields.form.revision
        onEdited: text => fields.form.user = text
    }
    TvInput {
        width: parent.width
        visible: fields.form.type === SourceForm.Xtream
        icon: "lock"
        hint: I18n.l("Mot de passe", "Password")
        obscure: true
        value: fields.form.password
        revision: fields.form.revision
        onEdited: text => fields.form.password = text
    }
    TvInput {
        width: parent.width
        visible: fields.form.type === SourceForm.Stalker
        icon: "router"
        hint: I18n.l("Adresse MAC (00:1A:79:…)", "MAC address (00:1A:79:…)")
        value: fields.form.mac
        onEdited: text => fields.form.mac = text
    }
    TvInput {
        width: parent.width
        visible: fields.form.type === SourceForm.M3u
        icon: "text_fields"
        hint: I18n.l("Nom (optionnel)", "Name (optional)")
        value: fields.form.name
        onEdited: text => fields.form.name = text
    }

    // Its line is kept free, so that the button doesn't move from under the user's eyes.
    CentredText {
        text: fields.form.error || fields.form.info || " "
        color: fields.form.error ? C.danger : C.isLight ? C.accent3 : "#49C6F5"
        size: 14
    }
}
