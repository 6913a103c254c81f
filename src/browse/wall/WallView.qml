import QtQuick
import Tavlo.Ui
import Tavlo.Backdrop
import Tavlo.Browse

/// The wall of a category or a search under its chips, and beside it the preview.
Item {
    id: view

    required property CatalogBrowser browser
    required property TitleInfo info
    property bool active: false
    /// What gets the focus; null without cards.
    readonly property Item target: grid.count > 0 ? grid : null
    /// Nothing was found, and nothing will come.
    readonly property bool isEmpty: grid.count === 0 && _wall.ended && !browser.waiting

    readonly property ResultsGrid _wall: browser.wall
    /// Its room is kept while the cards load, so that the columns stay where they are, and also
    /// under a page, where `side.visible` ends.
    readonly property bool _hasSide: Responsive.roomyPreview && !isEmpty

    function rewind() {
        grid.forceLayout()
        grid.positionViewAtBeginning()
        grid.contentY = grid.originY - grid.topMargin
        if (grid.count > 0)
            grid.currentIndex = 0
    }

    SidePreview {
        id: side
        width: Math.max(230, Math.min(0.27 * view.width, 300))
        height: parent.height
        visible: view._hasSide
        preview: view.browser.preview
        info: view.info
        active: view.active
    }

    FocusRegion {
        x: view._hasSide ? side.width : 0
        width: view.width - x
        height: view.height
        entry: chips.count > 0 ? null : view.target

        FilterChips {
            id: chips
            width: parent.width
            gutter: grid.gutter + 14
            drill: view.browser.drill
        }

        PosterWall {
            id: grid

            readonly property int lastBuilt: columns * Math.ceil(
                (contentY - originY + height + cacheBuffer) / cellHeight) - 1

            y: chips.height
            width: parent.width
            height: parent.height - y
            gutter: Responsive.isPhone ? 4 : 16
            extent: !Responsive.roomyPreview ? Responsive.posterExtent
                  : view.Window.height >= 700 ? 150 : 126
            model: view._wall.cards
            onLastBuiltChanged: view._wall.reach(lastBuilt)
            onPreviewed: card => view.browser.preview.passCard(card)
        }

        Loader {
            anchors.fill: grid
            active: view.visible && grid.count === 0 && !view.isEmpty
            sourceComponent: SkeletonGrid { extent: grid.extent }
        }

        Loader {
            anchors.centerIn: grid
            active: view.visible && view.isEmpty
            sourceComponent: EmptyState { icon: "search"; title: I18n.l("Aucun résultat", "No results") }
        }
    }

    Connections {
        target: view._wall

        function onRestarted() { view.rewind() }
        function onFilled() {
            view.rewind()
            view._wall.reach(grid.lastBuilt)
        }
    }
}
