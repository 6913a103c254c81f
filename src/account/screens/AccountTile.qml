import QtQuick
import Tavlo.Account
import Tavlo.Ui

/// The way to sign in, or the account with the way out. Give it a width.
Item {
    implicitHeight: account.signedIn ? card.height + 8 : signIn.height

    AccountStatus { id: account }

    ListRow {
        id: signIn
        width: parent.width
        visible: !account.signedIn
        icon: "login"
        text: I18n.l("Se connecter / Créer un compte", "Sign in / Create account")
        opens: true
        onTapped: account.signIn()
    }
    AccountCard {
        id: card
        width: parent.width
        visible: account.signedIn
        icon: "account_circle"
        title: account.email
        text: account.expired ? I18n.l("Session expirée : rien n’est plus synchronisé.", "Session expired: nothing is synced any more.")
                              : I18n.l("Connecté · sync cloud active", "Signed in · cloud sync on")
        textColor: account.expired ? C.danger : C.muted

        TButton {
            visible: account.expired
            text: I18n.l("Me reconnecter", "Sign in again")
            color: C.accent
            textSize: 14
            onTapped: account.signIn()
        }
        TButton { text: I18n.l("Déconnexion", "Sign out"); textSize: 14; onTapped: account.signOut() }
    }
}
