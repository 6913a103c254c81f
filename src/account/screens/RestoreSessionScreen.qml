import QtQuick
import Tavlo.Account
import Tavlo.Ui

/// The gate "restore_session".
Page {
    id: page

    RestoreSession { id: session }

    AmbientGround {}

    CentredColumn {
        anchors { top: parent.top; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        columnWidth: Math.min(Ui.px(560), page.width - 56)
        spacing: 14

        ornament: TavloLogo { anchors.horizontalCenter: parent.horizontalCenter; size: 40 }
        CentredText {
            topPadding: 6
            text: I18n.l("Tes sources sont à l’abri sur ton compte", "Your sources are safe on your account")
            size: 23
            weight: 900
        }
        CentredText { text: session.explanation; size: 15; leading: 1.45; color: C.muted }
        CentredText { text: session.error || " "; size: 14; color: C.isLight ? C.danger : "#FFB020" }

        Grid {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !session.busy
            columns: again.width + byHand.width + spacing > parent.width ? 1 : 2
            horizontalItemAlignment: Grid.AlignHCenter
            spacing: 12

            TButton {
                id: again
                width: Math.max(200, implicitWidth)
                text: I18n.l("Me reconnecter", "Sign in again")
                color: C.accent
                autofocus: true
                onTapped: session.signIn()
            }
            TButton {
                id: byHand
                text: I18n.l("Ajouter une source à la main", "Add a source by hand")
                onTapped: session.dismiss()
            }
        }
        Spinner { anchors.horizontalCenter: parent.horizontalCenter; visible: session.busy; size: again.height }
    }
}
