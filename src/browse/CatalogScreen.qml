import QtQuick
import Tavlo.Ui
import Tavlo.Backdrop
import Tavlo.Browse

/// The films or the series section: rows under a preview, or a wall of posters.
Section {
    id: screen

    property alias ofSeries: catalog.ofSeries

    readonly property bool _showsRows: catalog.view === CatalogBrowser.Rows
    readonly property bool _showsWall: catalog.view === CatalogBrowser.Wall
    readonly property bool _showsPanel: classic && _showsRows && catalog.hasCategories
    readonly property int _inset: Responsive.isPhone ? 12 : classic ? 22 : 30
    /// The first rows have just come, and more may follow above them.
    property bool _opening: false
    /// The tile that led from the rows to the wall.
    property Item _opener: null

    /// Where the focus belongs in the view that is shown; null while that still loads.
    function _entry(): Item {
        if (_showsWall)
            return wall.target ?? (wall.isEmpty ? header : null)
        if (_showsRows)
            return panel.visible ? panel : rows.target ?? header
        return catalog.view === CatalogBrowser.Failed ? message : null
    }

    function _handOff(finder) {
        handoff.request(finder, () => screen.active && catalog.isOnTop())
    }

    function _enterRows() {
        if (active && !_showsWall && !Responsive.isPhone)
            _handOff(() => screen._entry())
    }

    backHandler: () => catalog.goBack()
    focusTarget: () => _entry()
    memory: catalog.drill.queryText
    onResumed: text => {
        if (text === "")
            return
        catalog.drill.openSearch()
        catalog.drill.type(text)
        catalog.drill.takeTypedText()
    }
    onActiveChanged: {
        _opening = _opening && active
        _enterRows()
    }

    FocusHandoff { id: handoff }
    ImmersiveFocus { id: immersive; hosted: !screen._showsWall }
    TitleInfo { id: titleInfo; item: catalog.preview.item }

    // In the capsule layout the ground reaches up behind the bar.
    CatalogAmbient {
        y: screen.classic || Responsive.isPhone ? 0 : screen.height - screen.Window.height
        width: screen.width
        height: screen.height - y
        url: titleInfo.backdrop
        tint: catalog.preview.tint
        scope: immersive
    }

    FocusRegion {
        id: main
        x: screen._showsPanel ? panel.width : 0
        width: screen.width - x
        height: screen.height

        ViewSwitch {
            anchors.fill: parent
            shown: screen._showsRows

            RowsView {
                id: rows
                anchors.fill: parent
                browser: catalog
                info: titleInfo
                inset: screen._inset
                headerHeight: header.y + header.height
                headerWidth: catalog.drill.searching ? width : header.actionsWidth
                active: screen.active
            }
        }

        ViewSwitch {
            anchors.fill: parent
            anchors.topMargin: header.y + header.height + 10
            shown: screen._showsWall

            WallView {
                id: wall
                anchors.fill: parent
                browser: catalog
                info: titleInfo
                active: screen.active
            }
        }

        CatalogHeader {
            id: header
            x: screen._inset
            y: 14
            width: parent.width - 2 * x
            visible: screen._showsRows || screen._showsWall
            browser: catalog
            offersBack: screen.classic || Responsive.isPhone
        }

        CatalogMessage {
            id: message
            anchors.fill: parent
            browser: catalog
            preparing: catalog.importing && (catalog.view === CatalogBrowser.Loading
                                             || screen._showsWall && !wall.target)
        }
    }

    CategoryPanel {
        id: panel
        height: parent.height
        visible: screen._showsPanel
        categories: catalog.categories
        ofSeries: screen.ofSeries
        Keys.onRightPressed: FocusNav.give(header)
    }

    Connections {
        target: catalog.categories

        function onFocusWanted(row) {
            if (panel.visible)
                screen._handOff(() => panel.pointAt(row))
        }
    }
    Connections {
        target: catalog.rows

        function onChanged() {
            if (screen._opening && screen._showsRows && !panel.visible && !handoff.isCalledOff())
                screen._handOff(() => rows.firstRow())
        }
    }
    Connections {
        target: catalog.wall

        function onFilled() { handoff.attempt() }
    }
    Connections {
        target: catalog.preview

        function onTitleChanged() { immersive.report(catalog.preview.item) }
    }

    // Last, so that it outlives the rows, which would otherwise read from nothing as they go.
    CatalogBrowser {
        id: catalog
        onFirstShown: {
            // A first import may take longer than the hand-off has waited.
            if (handoff.isCalledOff())
                return
            screen._opening = true
            if (screen._showsWall && !wall.target)
                screen._handOff(() => screen._entry())
            else
                screen._enterRows()
        }
        onWallOpened: {
            screen._opening = false
            screen._opener = rows.focusedTile()
            wall.rewind()
            screen._handOff(() => screen._entry())
        }
        onWallLeft: categoryRow => {
            screen._handOff(() => panel.visible ? panel.pointAt(categoryRow)
                                : screen._opener?.visible ? screen._opener : screen._entry())
            handoff.attempt() // before the focus, left without a tile, goes to the nearest one
        }
    }
}
