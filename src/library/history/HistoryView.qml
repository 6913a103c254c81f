import QtQuick
import Tavlo.Cards
import Tavlo.Library
import Tavlo.Ui

/// What was watched, newest first.
LibraryTab {
    id: view

    property bool autofocus: false

    actions: TabAction {
        visible: grid.count > 0
        icon: "delete"
        text: I18n.l("Effacer l'historique", "Clear the history")
        onTapped: history.clear()
    }

    ViewingHistory { id: history }
    TGrid {
        id: grid

        anchors.fill: parent
        leftMargin: view.inset - 8
        rightMargin: view.inset - 8
        clearAfter: Ui.px(56)
        bottomMargin: 16
        cellWidth: cellWidthNear(290)
        cellHeight: Math.round((cellWidth - 16) * 9 / 16) + 28 + Ui.px(40)
        model: history.row.cards
        delegate: Item {
            id: cell

            required property int index
            required property var card

            width: grid.cellWidth
            height: grid.cellHeight
            z: watched.z

            ContinueCard {
                id: watched

                x: 5
                width: cell.width - 10
                card: cell.card
                autofocus: view.autofocus && cell.index === 0
                onTapped: history.resume(cell.index)
                onOptions: history.showMenu(cell.index)
                onPreviewed: history.row.preview(cell.index)
            }
        }
    }
    EmptyState {
        anchors.centerIn: parent
        visible: grid.count === 0
        icon: "history"
        title: I18n.l("Rien regardé pour l’instant", "Nothing watched yet")
        subtitle: I18n.l("Les films et épisodes que tu regardes apparaissent ici.",
                         "The films and episodes you watch appear here.")
    }
}
