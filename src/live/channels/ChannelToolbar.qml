import QtQuick
import Tavlo.Live
import Tavlo.Ui

/// The way back, the search, and the switches between the views.
Item {
    id: toolbar

    required property LiveTv live

    readonly property alias backButton: back
    /// Digits belong to the search field.
    readonly property bool searching: search.highlighted

    readonly property bool _narrow: width < Ui.px(240) + back.fullWidth + country.fullWidth
                                            + last.fullWidth + mosaic.fullWidth + guide.fullWidth
                                            + tonight.fullWidth

    height: search.implicitHeight
    onSearchingChanged: if (searching) live.number.drop()

    ToolbarButton {
        id: back
        visible: toolbar.live.browsingChannels
        icon: "chevron_left"
        caption: I18n.l("Catégories", "Categories")
        narrow: toolbar._narrow
        onTapped: toolbar.live.returnToCategories()
    }

    TvInput {
        id: search
        x: back.visible ? back.width + 10 : 0
        width: switches.x - x - (switches.width > 0 ? 10 : 0)
        height: parent.height
        hint: I18n.l("Rechercher une chaîne…", "Search for a channel…")
        value: toolbar.live.channels.searchText
        onEdited: text => toolbar.live.channels.searchText = text
    }

    Row {
        id: switches

        anchors.right: parent.right
        height: parent.height
        spacing: 10

        ToolbarButton {
            id: country

            readonly property CountryFilter countries: toolbar.live.channels.countries

            visible: countries.offered
            icon: "public"
            caption: countries.activeCountry || I18n.l("Pays", "Country")
            lit: countries.activeCountry !== ""
            narrow: toolbar._narrow && !lit
            onTapped: countries.pick()
        }
        ToolbarButton {
            id: last
            visible: caption !== ""
            icon: "undo"
            caption: toolbar.live.opener.lastChannelLabel
            narrow: toolbar._narrow
            onTapped: toolbar.live.opener.playLastChannel()
        }
        ToolbarButton {
            id: mosaic
            visible: Responsive.isWide && toolbar.live.view !== LiveTv.Guide
            lit: toolbar.live.view === LiveTv.Mosaic
            icon: lit ? "view_list" : "dashboard"
            caption: lit ? I18n.l("Liste", "List") : I18n.l("Mosaïque", "Mosaic")
            narrow: toolbar._narrow
            onTapped: toolbar.live.toggleMosaic()
        }
        ToolbarButton {
            id: guide
            visible: toolbar.live.offersGuide
            lit: toolbar.live.view === LiveTv.Guide
            icon: lit ? "view_list" : "calendar_view_week"
            caption: lit ? I18n.l("Liste", "List") : I18n.l("Grille", "Guide")
            narrow: toolbar._narrow
            onTapped: toolbar.live.toggleGuide()
        }
        ToolbarButton {
            id: tonight
            visible: toolbar.live.offersGuide
            icon: "bedtime"
            caption: I18n.l("Ce soir", "Tonight")
            narrow: toolbar._narrow
            onTapped: Pages.show("tonight_tv")
        }
    }
}
