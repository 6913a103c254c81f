import QtQuick
import Tavlo.Ui

/// The page "prompt": answers the text. What is typed replaces the old one; Enter and Down lead on
/// to its button.
DialogPage {
    id: page

    property alias value: field.value
    property alias hint: field.hint
    property alias maxLength: field.maxLength
    property alias obscure: field.obscure
    property alias digitsOnly: field.digitsOnly
    property string yes

    Component.onCompleted: Qt.callLater(field.startReplacing)

    TvInput {
        id: field
        width: page.innerWidth
        icon: obscure ? "lock" : "edit"
        autofocus: true
        onAccepted: save.take()
        Keys.onDownPressed: save.take()
    }

    buttons: [
        TButton {
            text: I18n.l("Annuler", "Cancel")
            onTapped: page.close()
        },
        TButton {
            id: save
            text: page.yes || I18n.l("OK", "OK")
            color: C.accent
            onTapped: page.close(field.text)
        }
    ]
}
