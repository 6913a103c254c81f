import QtQuick
import Tavlo.Taste
import Tavlo.Ui

/// The page "recommend". It answers a valid e-mail address.
SheetPage {
    id: page

    property string titleName

    title: I18n.l("Recommander à quelqu’un", "Recommend to someone")
    subtitle: I18n.l("L’adresse e-mail de son compte Tavlo : « %1 » apparaîtra sur son accueil.",
                     "The e-mail of their Tavlo account: \"%1\" will show on their home.").arg(titleName)
    closeButton: true
    bodyHeight: fields.height + 48

    Column {
        id: fields
        x: 40
        y: 16
        width: parent.width - 80
        spacing: 14

        TvInput {
            width: fields.width
            autofocus: true
            icon: "alternate_email"
            hint: "alex@example.com"
            keyboardType: Qt.ImhEmailCharactersOnly
            value: form.address
            onEdited: text => form.address = text
            onAccepted: if (form.isValid) send.take()
        }
        TButton {
            id: send
            width: fields.width
            enabled: form.isValid
            text: I18n.l("Envoyer", "Send")
            color: C.accent
            onTapped: page.close(form.address)
        }
    }
    RecommendForm { id: form }
}
