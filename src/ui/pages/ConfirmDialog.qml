import QtQuick
import Tavlo.Ui

/// The page "confirm": answers true or false.
DialogPage {
    id: page

    property string yes
    property string no
    property bool danger: false
    property bool onlyYes: false

    buttons: [
        TButton {
            visible: !page.onlyYes
            text: page.no || I18n.l("Annuler", "Cancel")
            autofocus: page.danger
            onTapped: page.close(false)
        },
        TButton {
            text: page.yes || I18n.l("OK", "OK")
            color: page.danger ? C.danger : C.accent
            autofocus: !page.danger || page.onlyYes
            onTapped: page.close(true)
        }
    ]
}
