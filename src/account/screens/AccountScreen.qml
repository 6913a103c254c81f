import QtQuick
import Tavlo.Account
import Tavlo.Ui

/// The page "account". After a sign-in it answers whether the account was created here.
Page {
    id: page

    property alias mode: form.mode
    property alias email: form.email

    readonly property int step: form.mode

    onClosed: form.cancel()
    // A link has gone from under the focus, or the backend asks for more: on to the first field.
    onStepChanged: if (presence > 0) Qt.callLater(() => (step === AccountForm.Reset ? password : form.asksForCode ? code : address).take())

    AccountForm {
        id: form
        onSignedIn: isNewAccount => page.close(isNewAccount)
    }

    AmbientGround {}

    ScreenTitle {
        id: title
        text: form.title
        onBack: page.close()
    }

    CentredColumn {
        anchors { top: title.bottom; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        anchors.bottomMargin: 12
        columnWidth: Math.min(Ui.px(440), page.width - 48)
        spacing: 10

        ornament: TavloWordmark {
            anchors.horizontalCenter: parent.horizontalCenter
            bottomPadding: 12
            logoSize: 38
            textSize: 24
        }
        TvInput {
            id: address
            width: parent.width
            visible: !form.asksForCode
            icon: "mail"
            hint: I18n.l("Email", "Email")
            keyboardType: Qt.ImhEmailCharactersOnly
            value: form.email
            revision: form.emailRevision
            onEdited: text => form.email = text
        }
        TvInput {
            id: password
            width: parent.width
            visible: page.step !== AccountForm.Verify && page.step !== AccountForm.ResetRequest
            icon: "lock"
            hint: page.step === AccountForm.Reset ? I18n.l("Nouveau mot de passe", "New password")
                                                  : I18n.l("Mot de passe", "Password")
            obscure: true
            value: form.password
            onEdited: text => form.password = text
        }
        TvInput {
            id: code
            width: parent.width
            visible: form.asksForCode
            icon: "key"
            hint: I18n.l("Code reçu par email", "Code received by email")
            keyboardType: Qt.ImhDigitsOnly
            value: form.code
            onEdited: text => form.code = text
        }
        // Its line is kept free, so that the button doesn't move from under the user's eyes.
        CentredText {
            text: form.error || form.info || " "
            color: form.error ? C.danger : C.accent3
            size: 14
        }
        ListRow {
            width: parent.width
            visible: page.step === AccountForm.Register
            icon: form.wantsBeta ? "check_box-fill" : "check_box_outline_blank"
            text: I18n.l("Je veux être bêta-testeur", "I want to be a beta tester")
            subtitle: I18n.l("Tester les nouveautés avant tout le monde. Tu peux aussi le demander plus tard dans Paramètres.",
                             "Try new features before everyone else. You can also ask later in Settings.")
            Accessible.role: Accessible.CheckBox
            Accessible.checked: form.wantsBeta
            onTapped: form.wantsBeta = !form.wantsBeta
        }
        TButton {
            width: parent.width
            text: form.busy ? "" : label
            label: form.action
            color: C.accent
            verticalPadding: 15
            autofocus: true
            busy: form.busy
            onTapped: form.submit()
        }
        CentredText {
            visible: page.step === AccountForm.Register
            text: I18n.l("Gratuit. Un code de confirmation t’est envoyé par e-mail.",
                         "Free. A confirmation code is sent to you by email.")
            size: 13
            color: C.muted
        }

        Column {
            width: parent.width

            Link {
                visible: page.step === AccountForm.Login
                text: I18n.l("Pas de compte ? Créer un compte", "No account? Create one")
                onTapped: form.mode = AccountForm.Register
            }
            Link {
                visible: page.step === AccountForm.Login
                text: I18n.l("Mot de passe oublié ?", "Forgot password?")
                onTapped: form.mode = AccountForm.ResetRequest
            }
            Link {
                visible: page.step === AccountForm.Register
                text: I18n.l("Déjà un compte ? Se connecter", "Already have an account? Sign in")
                onTapped: form.mode = AccountForm.Login
            }
            Link {
                visible: form.asksForCode
                text: I18n.l("Renvoyer le code", "Resend code")
                onTapped: form.resend()
            }
            Link {
                visible: page.step === AccountForm.Verify || page.step === AccountForm.ResetRequest
                text: I18n.l("Retour", "Back")
                onTapped: form.mode = AccountForm.Login
            }
        }
    }

    component Link: TextLink {
        anchors.horizontalCenter: parent.horizontalCenter
        focusColor: C.accent3
    }
}
