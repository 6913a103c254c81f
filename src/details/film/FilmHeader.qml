import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// A film's name, stars, versions, buttons and facts.
Column {
    id: header

    required property FilmPage controller

    spacing: 16

    FocusRegion {
        width: header.width
        height: choices.height
        snapToTop: true

        Column {
            id: choices

            spacing: 16

            Column {
                spacing: 10

                TitleLogo { width: header.width; artwork: header.controller.artwork; name: header.controller.item.cardTitle }
                RatingRow { width: header.width; rating: header.controller.rating }
            }
            VersionChips { width: header.width; versions: header.controller.versions }
            Flow {
                width: header.width
                spacing: 12

                TButton {
                    debugLabel: "fiche-play"
                    icon: "play_arrow-fill"
                    text: header.controller.playLabel
                    color: C.accent
                    autofocus: true
                    onTapped: header.controller.play()
                }
                FavoriteButton { controller: header.controller }
                TrailerButton { controller: header.controller }
                TButton { icon: "more_horiz"; text: I18n.l("Plus", "More"); onTapped: header.controller.showMore() }
            }
        }
    }
    TmdbChips { width: header.width; facts: header.controller.facts }
    BetterCopyBanner {
        width: Math.min(implicitWidth, header.width)
        sourceName: header.controller.betterSource
        onTapped: header.controller.openBetterCopy()
    }
    FactChip {
        visible: header.controller.match > 0
        text: I18n.l("Recommandé à %1 % pour toi", "%1% match for you").arg(header.controller.match)
        weight: 700
        ink: C.accent3
        color: C.over(C.alpha(C.accent, 0.16), C.surface)
        border.color: C.accent
    }
    Column {
        z: -1 // the facts' shadow lies under the chips
        topPadding: 6

        MetaBlock { width: Math.min(820, header.width) + gap; columns: header.controller.facts.columns }
        SynopsisBlock {
            x: -padding
            width: Math.min(820, header.width) + 2 * padding
            visible: text !== ""
            text: header.controller.facts.synopsis
        }
        TText {
            visible: header.controller.facts.synopsis === ""
            text: header.controller.infoLoading ? I18n.l("Chargement du synopsis…", "Loading synopsis…")
                                          : I18n.l("Pas de synopsis disponible.", "No synopsis available.")
            color: C.muted
        }
    }
}
