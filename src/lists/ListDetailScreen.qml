import QtQuick
import Tavlo.Cards
import Tavlo.Lists
import Tavlo.Ui

/// The titles of one list.
Page {
    id: page

    property alias listId: list.listId

    ListDetail { id: list }
    ScreenTitle { id: heading; text: list.title; onBack: page.goBack() }
    TText {
        anchors { right: parent.right; rightMargin: 64; verticalCenter: heading.verticalCenter }
        visible: grid.count > 0 && x > heading.x + heading.width + 24
        text: I18n.l("Maintiens OK pour retirer un titre", "Hold OK to remove a title")
        size: 13
        color: C.muted
    }
    TGrid {
        id: grid

        anchors { fill: parent; topMargin: heading.y + heading.height + 12 }
        leftMargin: 56
        rightMargin: 56
        cellWidth: Math.floor(rowWidth / Math.max(1, Math.ceil(rowWidth / 176)))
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
