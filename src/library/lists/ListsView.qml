import QtQuick
import Tavlo.Cards
import Tavlo.Library
import Tavlo.Ui

/// A card for each personal list.
LibraryTab {
    id: view

    property bool autofocus: false

    actions: [
        TabAction { icon: "add"; text: I18n.l("Nouvelle liste", "New list"); onTapped: shelf.create() },
        TabAction {
            icon: "upload_file"
            text: I18n.l("Importer un CSV", "Import CSV")
            onTapped: shelf.importFile()
        }
    ]

    ListShelf { id: shelf }
    TGrid {
        id: grid

        anchors { fill: parent; bottomMargin: hint.height + 20 }
        leftMargin: view.inset - 8
        rightMargin: view.inset - 8
        topMargin: 6
        cellWidth: cellWidthNear(400)
        cellHeight: Math.round((cellWidth - 16 - 60) / 2) + 58 + Ui.px(46)
        model: shelf.lists
        delegate: ListCard {
            required property int index

            width: grid.cellWidth
            height: grid.cellHeight
            autofocus: view.autofocus && index === 0
            onTapped: shelf.open(index)
            onMenu: shelf.showMenu(index)
        }
        footer: PosterStrip {
            width: grid.rowWidth
            height: model.count > 0 ? implicitHeight : 0
            visible: model.count > 0
            title: I18n.l("Top 10 films de la semaine", "Top 10 films this week")
            inset: 8
            titleGap: 0
            bottomGap: 0
            ranked: true
            model: shelf.ideas
        }
    }
    TText {
        id: hint

        x: view.inset
        y: parent.height - height - 16
        text: I18n.l("Maintiens OK pour renommer ou supprimer une liste", "Hold OK to rename or delete a list")
        size: 13
        color: C.muted
    }
}
