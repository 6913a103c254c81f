import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The line above a section's content: the wall's title and three tools, or the search bar.
FocusRegion {
    id: header

    required property CatalogBrowser browser
    /// The wall has a button that leads back to the rows.
    property bool offersBack: false
    readonly property real actionsWidth: actions.width

    readonly property Drill _drill: browser.drill
    readonly property bool _searching: _drill.searching
    readonly property bool _titled: _drill.showGrid && !_searching

    height: _searching ? field.height : 44

    TButton {
        id: back
        anchors.verticalCenter: parent.verticalCenter
        visible: header._titled && header.offersBack
        text: Responsive.isPhone ? I18n.l("Retour", "Back") : I18n.l("Catégories", "Categories")
        icon: Responsive.isPhone ? "chevron_left" : "arrow_back"
        textSize: 15
        horizontalPadding: 14
        onTapped: header.browser.goBack()
    }
    TText {
        x: back.visible ? back.width + 18 : 0
        width: actions.x - x - 12
        anchors.verticalCenter: parent.verticalCenter
        visible: header._titled
        text: header.browser.wallTitle
        size: Responsive.isPhone ? 18 : 24
        weight: 800
        tracking: -0.2
    }

    Row {
        id: actions
        x: header.width - width
        visible: !header._searching
        spacing: 10

        IconButton {
            id: search
            style: IconButton.Square
            icon: "search"
            label: I18n.l("Rechercher", "Search")
            onTapped: {
                header._drill.openSearch()
                field.take()
            }
        }
        IconButton {
            style: IconButton.Square
            icon: "casino"
            label: I18n.l("Surprends-moi", "Surprise me")
            onTapped: header.browser.surprise()
        }
        IconButton {
            style: IconButton.Square
            icon: "tune"
            label: I18n.l("Trier et filtrer", "Sort and filter")
            color: header._drill.filtersActive ? C.accent : highlighted ? C.accent3 : C.text
            onTapped: header.browser.showSortFilter()
        }
    }

    TvInput {
        id: field
        width: searchTools.x - 10
        visible: header._searching
        value: header._drill.queryText
        hint: header.browser.ofSeries
              ? (ai.visible ? I18n.l("Rechercher une série… ou décris-la à l'IA",
                                     "Search for a series… or describe it to the AI")
                            : I18n.l("Rechercher une série…", "Search for a series…"))
              : (ai.visible ? I18n.l("Rechercher un film… ou décris-le à l'IA",
                                     "Search for a film… or describe it to the AI")
                            : I18n.l("Rechercher un film…", "Search for a film…"))
        onEdited: text => header._drill.type(text)
        onAccepted: header._drill.takeTypedText()
    }

    Row {
        id: searchTools
        x: header.width - width
        anchors.verticalCenter: parent.verticalCenter
        visible: header._searching
        spacing: 10

        IconButton {
            style: IconButton.Square
            icon: "close"
            label: I18n.l("Fermer", "Close")
            onTapped: {
                header._drill.closeSearch()
                search.take()
            }
        }
        TButton {
            id: ai
            height: 44
            visible: header.browser.ai.available
            text: I18n.l("IA", "AI")
            icon: "wand_stars"
            color: C.accent
            busy: header.browser.ai.busy
            tooltip: I18n.l("Recherche IA : décris un film ou une série, puis appuie ici",
                            "AI search: describe a film or series, then tap here")
            onTapped: header.browser.ai.start()
        }
    }
}
