import QtQuick
import Tavlo.Account
import Tavlo.Ui

/// At the top of the settings: an invitation, or one line that names the account. Give it a width.
Item {
    id: banner

    /// Unlike `visible`, also while another page lies over this one.
    readonly property alias shown: account.showsBanner

    implicitHeight: !account.showsBanner ? 0 : account.signedIn ? line.height : invitation.height
    visible: account.showsBanner

    AccountStatus { id: account }

    AccountCard {
        id: invitation
        width: parent.width
        visible: !account.signedIn
        color: C.over(C.alpha(C.accent, 0.1), C.surface)
        border.color: C.alpha(C.accent, 0.35)
        icon: "cloud_sync"
        title: I18n.l("Crée ton compte Tavlo — gratuit", "Create your Tavlo account — free")
        text: I18n.l("Ta progression, tes listes et tes sources sur tous tes écrans, et rien de perdu en changeant d’appareil.",
                     "Your progress, lists and sources on all your screens, and nothing lost when you change device.")

        TButton {
            text: I18n.l("Créer un compte", "Create an account")
            color: C.accent
            textSize: 14
            onTapped: account.registerFromBanner()
        }
        TButton { text: I18n.l("Se connecter", "Sign in"); textSize: 14; onTapped: account.signInFromBanner() }
    }

    Row {
        id: line
        visible: account.signedIn
        leftPadding: 20
        spacing: 8

        Icon { anchors.verticalCenter: parent.verticalCenter; name: account.expired ? "cloud_off" : "cloud_done"; size: 18; color: account.expired ? C.danger : C.accent3 }
        TText {
            width: banner.width - 46
            text: I18n.l("Compte Tavlo", "Tavlo account") + " · " + account.email
                  + (account.expired ? " · " + I18n.l("Session expirée : rien n’est plus synchronisé.", "Session expired: nothing is synced any more.") : "")
            size: 14
            color: C.muted
        }
    }
}
