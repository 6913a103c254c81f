import QtQuick
import Tavlo.Account
import Tavlo.Ui

/// For a signed-in user: asks to become a beta tester, and tells how that stands.
AccountCard {
    icon: request.canAsk ? "science" : "verified"
    title: request.title
    text: request.text
    textColor: request.failed ? C.danger : C.muted

    BetaRequest { id: request }

    TButton {
        visible: request.canAsk
        text: I18n.l("Demander", "Ask")
        color: C.accent
        textSize: 14
        busy: request.busy
        onTapped: request.ask()
    }
}
