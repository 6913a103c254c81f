import QtQuick
import Tavlo.Ui

/// The page "party_code": what the host reads out to the others.
DialogPage {
    id: page

    property alias code: figures.text

    title: "Watch party"
    text: I18n.l("Partage ce code — les autres font\n« Accueil → Watch party ».",
                 "Share this code — the others pick\n“Home → Watch party”.")

    RoomCode { id: figures; width: page.innerWidth }

    buttons: TButton {
        text: I18n.l("OK", "OK")
        color: C.accent
        autofocus: true
        onTapped: page.close()
    }
}
