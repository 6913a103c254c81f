import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// A series' name, facts, buttons and synopsis.
FocusRegion {
    id: header

    required property SeriesPage controller

    signal episodesWanted()

    implicitHeight: column.height
    snapToTop: true

    Column {
        id: column

        TitleLogo { width: header.width; artwork: header.controller.artwork; name: header.controller.item.cardTitle }
        MetaBlock { width: Math.min(820, header.width) + gap; topPadding: 14; columns: header.controller.facts.columns }
        TmdbChips { width: header.width; bottomPadding: 18; facts: header.controller.facts }
        Flow {
            width: header.width
            bottomPadding: 12
            spacing: 12

            TButton {
                debugLabel: "series-play"
                icon: header.controller.playIcon
                text: header.controller.playLabel
                color: C.accent
                autofocus: true
                onTapped: header.controller.play()
            }
            TButton {
                visible: header.controller.offersStory
                icon: "history"
                text: I18n.l("Où j’en étais ?", "Where was I?")
                onTapped: header.controller.showStory()
            }
            TButton {
                visible: header.controller.stage === SeriesPage.Loaded
                icon: "video_library"
                text: I18n.l("Épisodes", "Episodes")
                onTapped: header.episodesWanted()
            }
            FavoriteButton { controller: header.controller }
            TButton { text: I18n.l("Plus", "More"); onTapped: header.controller.showMore() }
            TrailerButton { controller: header.controller }
        }
        SynopsisBlock {
            x: -padding
            width: Math.min(820, header.width) + 2 * padding
            visible: text !== ""
            text: header.controller.facts.synopsis
        }
    }
}
