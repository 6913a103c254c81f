import QtQuick
import Tavlo.Guide
import Tavlo.Live
import Tavlo.Ui

/// The visible channels as a list, a mosaic or the guide's grid, or why there are none.
FocusRegion {
    id: area

    required property LiveTv live
    /// Lower rows, for a window of a television's height.
    property bool compact: false

    readonly property ChannelList channels: live.channels
    readonly property bool _failed: channels.error !== ""
    readonly property bool _listed: channels.rows.count > 0
    /// What takes the focus here; null while nothing can.
    readonly property Item target: channels.loading ? null
                                 : _failed ? trouble.button
                                 : !_listed ? (live.browsingChannels ? browse : null)
                                 : live.view === LiveTv.Guide ? guide
                                 : live.view === LiveTv.Mosaic ? mosaic : list

    /// Makes that row the one that gets the focus, and gives `target`.
    function pointAt(row) {
        if (target === list)
            list.currentIndex = row
        else if (target === mosaic)
            mosaic.currentIndex = row
        return target
    }

    entry: target

    Connections {
        target: area.channels

        function onRefiltered() {
            for (const view of [list, mosaic]) {
                view.currentIndex = 0
                view.positionViewAtBeginning()
                view.contentY = view.originY - view.topMargin
            }
        }
    }

    TList {
        id: list

        anchors { fill: parent; margins: -gutter; bottomMargin: 0 }
        visible: area.live.view === LiveTv.List
        model: area.live.view === LiveTv.List ? area.channels.rows : null
        spacing: area.compact ? 6 : 8
        fade: area.compact ? 28 : 72
        bottomMargin: fade
        delegate: ChannelRow {
            width: list.rowWidth
            height: Ui.px(area.compact ? 62 : 72)
            live: area.live
        }
    }

    TGrid {
        id: mosaic

        readonly property int gap: 12

        anchors { fill: parent; margins: -gutter; rightMargin: -gutter - gap; bottomMargin: 0 }
        visible: area.live.view === LiveTv.Mosaic
        model: area.live.view === LiveTv.Mosaic ? area.channels.rows : null
        cellWidth: Math.max(gap + 1, cellWidthUpTo(Ui.px(300) + gap))
        cellHeight: Math.round((cellWidth - gap) / 1.6) + gap
        fade: list.fade
        bottomMargin: fade
        delegate: ChannelTile {
            width: mosaic.cellWidth - mosaic.gap
            height: mosaic.cellHeight - mosaic.gap
            live: area.live
        }
    }

    EpgGridView {
        id: guide
        anchors { fill: parent; bottomMargin: 16 }
        visible: area.live.view === LiveTv.Guide && area._listed
        grid: area.live.grid
    }

    Spinner {
        anchors.centerIn: parent
        visible: area.channels.loading
        size: 36
    }

    FailedState {
        id: trouble

        anchors.centerIn: parent
        visible: area._failed
        title: area.channels.error
        onRetried: area.live.retry()
    }

    EmptyState {
        anchors.centerIn: parent
        visible: !area.channels.loading && !area._failed && !area._listed
        icon: area.channels.isFavorites ? "favorite" : "live_tv"
        title: area.channels.isFavorites
               ? I18n.l("Aucune chaîne en favori.", "No favorite channels yet.")
               : area.channels.closedToChild
               ? I18n.l("Aucune chaîne n'est ouverte à ce profil.",
                        "No channel is open to this profile.")
               : I18n.l("Aucune chaîne", "No channels")
        subtitle: area.channels.isFavorites
                  ? I18n.l("Appuie sur le cœur d'une chaîne pour l'ajouter.",
                           "Press a channel's heart to add it.")
                  : area.channels.closedToChild
                  ? I18n.l("Un adulte peut en ouvrir dans Paramètres › Contrôle parental.",
                           "An adult can open some in Settings › Parental controls.")
                  : ""

        TButton {
            id: browse
            visible: area.live.browsingChannels
            text: I18n.l("Voir les catégories", "Browse categories")
            color: C.accent
            onTapped: area.live.returnToCategories()
        }
    }
}
