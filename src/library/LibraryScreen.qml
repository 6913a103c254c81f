import QtQuick
import Tavlo.Backdrop
import Tavlo.Library
import Tavlo.Ui

/// The library section. Only the tab that is shown exists.
Section {
    id: screen

    readonly property real inset: classic || Responsive.isPhone ? 20 : 48
    property Component tab: favorites

    component Tab: Pill {
        required property Component view

        selected: screen.tab === view
        onTapped: {
            tabs.entry = this
            screen.tab = view
        }
    }

    entry: classic ? null : tabs // from the bar to the open tab, not to what lies straight below
    focusTarget: () => tabs.entry
    backHandler: () => (shown.item as LibraryTab).goBack.call(null)
    backdrop: DimmedBackdrop { scope: immersive }
    onTabChanged: immersive.clear()

    ImmersiveFocus { id: immersive; hosted: false }
    Loader { id: shown; anchors { fill: parent; topMargin: tabs.y } sourceComponent: screen.tab }
    FocusRegion {
        id: tabs

        y: screen.classic ? 16 : 10
        width: Math.min(scroll.contentWidth, screen.width)
        height: row.height
        entry: first

        // On a narrow screen they go on beyond its edge.
        Flickable {
            id: scroll

            anchors.fill: parent
            interactive: tabs.width === screen.width
            flickableDirection: Flickable.HorizontalFlick
            boundsBehavior: Flickable.StopAtBounds
            contentWidth: row.width + 2 * screen.inset

            Row {
                id: row

                x: screen.inset
                spacing: 8

                Tab {
                    id: first

                    icon: "favorite"
                    text: I18n.l("Favoris", "Favorites")
                    view: favorites
                }
                Tab {
                    icon: "bookmarks"
                    text: I18n.l("Listes", "Lists")
                    view: lists
                }
                Tab {
                    icon: "download"
                    text: I18n.l("Téléchargements", "Downloads")
                    view: downloads
                }
                Tab {
                    icon: "history"
                    text: I18n.l("Historique", "History")
                    view: history
                }
            }
        }
    }
    Component { id: favorites; MyListScreen { inset: screen.inset } }
    Component { id: lists; ListsView { inset: screen.inset } }
    Component { id: downloads; DownloadsTab { inset: screen.inset } }
    Component { id: history; HistoryView { inset: screen.inset } }
}
