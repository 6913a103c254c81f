import QtQuick
import Tavlo.Cards
import Tavlo.Library
import Tavlo.Ui

/// The favourite titles, then the channels.
LibraryTab {
    id: view

    goBack: () => {
        const used = favorites.selecting
        favorites.selecting = false
        return used
    }
    actions: [
        TabAction {
            visible: favorites.titles.count > 1 && !favorites.selecting
            icon: "swap_vert"
            text: favorites.sortLabel
            onTapped: favorites.nextSort()
        },
        TabAction {
            visible: favorites.selected.length > 0
            icon: "delete"
            color: C.danger
            text: I18n.l("Retirer (%1)", "Remove (%1)").arg(favorites.selected.length)
            onTapped: favorites.removeSelected()
        },
        TabAction {
            visible: favorites.titles.count + favorites.channels.count > 0
            icon: favorites.selecting ? "close" : "checklist"
            text: favorites.selecting ? I18n.l("Annuler", "Cancel") : I18n.l("Sélectionner", "Select")
            onTapped: favorites.selecting = !favorites.selecting
        }
    ]

    MyList { id: favorites }
    TGrid {
        id: grid

        anchors.fill: parent
        leftMargin: view.inset - 8
        rightMargin: view.inset - 8
        topMargin: 6
        clearAfter: 40
        cellWidth: cellWidthNear(150)
        cellHeight: Math.round((cellWidth - 16) * 1.5) + 20
        model: favorites.titles
        delegate: PosterCard {
            id: poster

            required card

            width: grid.cellWidth
            height: grid.cellHeight
            showsHeart: false
            open: card => favorites.choose(card)
            showMenu: card => favorites.showMenu(card)

            Loader {
                anchors.fill: poster.frame
                active: favorites.selecting
                sourceComponent: SelectionMark { ticked: favorites.selected.includes(poster.card.key) }
            }
        }
        footer: CardStrip {
            width: grid.rowWidth
            height: model.count > 0 ? implicitHeight : 0
            visible: model.count > 0
            title: I18n.l("Chaînes", "Channels")
            note: model.count
            inset: 8
            rowHeight: 80 + Ui.px(20)
            bottomGap: 8
            glides: false
            model: favorites.channels
            delegate: ChannelCard {
                id: tile

                required property var card

                label: card.caption
                channel: card.item
                sourceLabel: card.sourceLabel
                onTapped: favorites.choose(card)
                onMenu: favorites.showMenu(card)

                SelectionMark {
                    anchors.fill: parent
                    visible: favorites.selecting
                    ticked: favorites.selected.includes(tile.card.key)
                }
            }
        }
    }
    EmptyState {
        anchors.centerIn: parent
        visible: favorites.isEmpty
        icon: "favorite"
        title: I18n.l("Aucun favori pour l’instant", "No favorites yet")
        subtitle: I18n.l("Maintiens OK sur un film, une série ou une chaîne pour l’ajouter ici.",
                         "Hold OK on a film, a series or a channel to add it here.")
    }
}
