import QtQuick
import Tavlo.Ui

/// The page "guide_address": answers the address of an XMLTV guide, empty to remove it.
DialogPage {
    id: page

    property alias address: field.value
    property alias status: statusLine.text

    title: I18n.l("Guide TV externe (XMLTV)", "External TV guide (XMLTV)")
    text: I18n.l("Pour les chaînes que ton fournisseur livre sans programme. Colle l'adresse d'un guide XMLTV (.xml ou .xml.gz).",
                 "For the channels your provider ships without a programme guide. Paste the address of an XMLTV guide (.xml or .xml.gz).")

    TvInput {
        id: field
        width: page.innerWidth
        icon: "link"
        hint: "https://…/guide.xml.gz"
        keyboardType: Qt.ImhUrlCharactersOnly
        onAccepted: save.take()
    }
    TText {
        id: statusLine
        width: page.innerWidth
        size: 14
        color: C.muted
        lines: 2
    }

    buttons: [
        TButton {
            text: I18n.l("Annuler", "Cancel")
            onTapped: page.close()
        },
        TButton {
            id: save
            text: I18n.l("Enregistrer et mettre à jour", "Save and update")
            color: C.accent
            autofocus: true
            onTapped: page.close(field.text)
        }
    ]
}
