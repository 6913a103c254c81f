import QtQuick
import Tavlo.Backdrop
import Tavlo.Library
import Tavlo.Ui

/// The library section. Only the tab that is shown exists.
Section {
    id: screen

    readonly property real inset: classic || Responsive.isPhone ? 20 : 48
    property Component tab: favorites

    function choose(pill: Item, view: Component) {
        tabs.entry = pill
        tab = view
    }

    focusTarget: () => tabs.entry
    backHandler: () => (shown.item as LibraryTab).goBack.call(null)
    backdrop: DimmedBackdrop { scope: immersive }
    onTabChanged: immersive.clear()

    ImmersiveFocus { id: immersive; hosted: false }
    Loader { id: shown; anchors { fill: parent; topMargin: tabs.y } sourceComponent: screen.tab }
    FocusRegion {
        id: tabs

        x: screen.inset
        y: screen.classic ? 16 : 10
        width: row.width
        height: row.height
        entry: first

        Row {
            id: row

            spacing: 8

            Pill {
                id: first

                icon: "favorite"
                text: I18n.l("Favoris", "Favorites")
                selected: screen.tab === favorites
                onTapped: screen.choose(this, favorites)
            }
            Pill {
                icon: "bookmarks"
                text: I18n.l("Listes", "Lists")
                selected: screen.tab === lists
                onTapped: screen.choose(this, lists)
            }
            Pill {
                icon: "download"
                text: I18n.l("Téléchargements", "Downloads")
                selected: screen.tab === downloads
                onTapped: screen.choose(this, downloads)
            }
            Pill {
                icon: "history"
                text: I18n.l("Historique", "History")
                selected: screen.tab === history
                onTapped: screen.choose(this, history)
            }
        }
    }
    Component { id: favorites; MyListScreen { inset: screen.inset } }
    Component { id: lists; ListsView { inset: screen.inset } }
    Component { id: downloads; DownloadsTab { inset: screen.inset } }
    Component { id: history; HistoryView { inset: screen.inset } }
}
