import QtQuick
import Tavlo.Cards
import Tavlo.Lists
import Tavlo.Ui

/// The titles of one list.
TitledPage {
    property alias listId: list.listId

    title: list.title
    actions: TText {
        visible: grid.count > 0 && !Responsive.isPhone
        text: I18n.l("Maintiens OK pour retirer un titre", "Hold OK to remove a title")
        size: 13
        color: C.muted
    }

    ListDetail { id: list }
    TGrid {
        id: grid

        anchors.fill: parent
        leftMargin: Responsive.pageInset - 8
        rightMargin: Responsive.pageInset - 8
        cellWidth: cellWidthUpTo(176)
        cellHeight: Math.round((cellWidth - 16) * 1.5) + 20
        model: list.cards
        delegate: PosterCard {
            required property int index
            required card

            width: grid.cellWidth
            height: grid.cellHeight
            autofocus: index === 0
            showMenu: card => list.showMenu(card)
        }
    }
    EmptyState {
        anchors.centerIn: parent
        visible: list.isEmpty
        icon: "playlist_add"
        title: I18n.l("Cette liste est vide", "This list is empty")
        subtitle: I18n.l("Sur la fiche d’un titre, choisis « Plus », puis « Ajouter à une liste ».",
                         "On a title's page, choose “More”, then “Add to a list”.")
    }
}
