import QtQuick
import Tavlo.Arranger
import Tavlo.Home
import Tavlo.Ui

/// The page "home_layout": every row of the home, to be shown, hidden and moved.
SheetPage {
    id: page

    title: I18n.l("Personnaliser l’accueil", "Customize home")
    subtitle: I18n.l("Pour ce profil, sur cet appareil. OK montre ou masque une rangée, les flèches la déplacent.",
                     "For this profile, on this device. OK shows or hides a row, the arrows move it.")
    closeButton: true
    bodyHeight: list.contentHeight + list.topMargin + list.bottomMargin + buttons.height

    // The list is long: Left from any line is the short way to "Save".
    Keys.onLeftPressed: event => FocusNav.move(page, event.key) || save.take()

    TList {
        id: list

        anchors { fill: parent; bottomMargin: buttons.height }
        leftMargin: 40
        rightMargin: 40
        topMargin: 16
        spacing: 8
        fade: 32
        model: editor.lines
        delegate: CategoryOrganizerRow {
            width: list.rowWidth
            onToggled: editor.toggle(index)
            onMoved: step => editor.move(index, step)
        }
    }

    FocusRegion {
        id: buttons

        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        height: save.height + 36
        entry: save

        Row {
            x: 40
            y: 12
            spacing: 12

            TButton { text: I18n.l("Réinitialiser", "Reset"); onTapped: editor.reset() }
            TButton {
                id: save
                text: I18n.l("Enregistrer", "Save")
                color: C.accent
                onTapped: {
                    editor.save()
                    page.close(true)
                }
            }
        }
    }

    HomeLayoutEditor { id: editor }
}
