import QtQuick
import Tavlo.Details
import Tavlo.Downloads
import Tavlo.Ui

/// The page of a series. It is one list, so that only the episodes in sight are built.
TitleScreen {
    id: page

    property alias item: series.item

    property bool _onEpisode: false

    controller: series
    scrolled: list.contentY - list.originY

    SeriesPage { id: series }
    TList {
        id: list

        anchors { fill: parent; topMargin: 56 }
        gutter: 0
        clearAfter: 72
        spacing: 12
        model: series.seasons.episodes

        header: Column {
            width: page.width
            topPadding: page.wide ? Math.max(0, Math.min(420, Math.round(0.3 * page.height) - 96)) : 0

            NarrowPoster { width: page.width; visible: !page.wide; screen: page; controller: series }
            SeriesHeader {
                x: page.inset
                width: page.textWidth
                controller: series
                onEpisodesWanted: {
                    if (seasonBar.focusFirst())
                        return
                    list.currentIndex = 0
                    FocusNav.give(list)
                }
            }
            SeasonBar {
                id: seasonBar

                width: page.showsCover ? page.inset + page.textWidth : page.width
                clip: page.showsCover
                inset: page.inset
                controller: series
            }
            Item {
                width: page.width
                height: seasonDownload.height + 14
                visible: list.count > 0

                TButton {
                    id: seasonDownload

                    x: page.inset
                    icon: series.seasonDownloaded ? "download_done" : "download"
                    text: series.seasonDownloaded ? I18n.l("Saison téléchargée", "Season downloaded")
                        : I18n.l("Télécharger la saison (%1)", "Download season (%1)").arg(list.count)
                    inert: series.seasonDownloaded
                    onTapped: series.downloadSeason()
                }
            }
        }
        delegate: Entrance {
            id: row

            required index
            required property var model

            width: page.width
            height: tile.height
            // A season's rows enter; those that scroll into view are simply there.
            plays: !page._onEpisode && !list.scrolling
            ListView.onReused: play()

            EpisodeTile {
                id: tile

                x: page.inset
                width: page.textWidth - download.width - 8
                episode: row.model
                onActiveFocusChanged: page._onEpisode = activeFocus
                onTapped: series.playEpisode(row.index)
                onMenu: series.showEpisodeMenu(row.index)
            }
            DownloadControl {
                id: download

                anchors { left: tile.right; leftMargin: 8; verticalCenter: tile.verticalCenter }
                itemId: row.model.itemId
                onWanted: series.downloadEpisode(row.index)
            }
        }
        footer: Column {
            width: page.width
            bottomPadding: 28

            Item {
                width: page.inset + page.textWidth
                height: 100
                visible: series.stage === SeriesPage.Loading

                Spinner { anchors.centerIn: parent }
            }
            NoEpisodes {
                x: page.inset
                width: Math.min(Ui.px(620), page.textWidth)
                visible: series.stage === SeriesPage.Empty || failed
                failed: series.stage === SeriesPage.Failed
                reason: series.reason
                onRetried: series.reload()
            }
            TmdbCastRail { width: page.width; inset: page.inset; rails: series.rails }
            TmdbSimilarRail { width: page.width; inset: page.inset; rails: series.rails }
            TmdbKeywords { x: page.inset; width: page.width - 2 * x; keywords: series.facts.keywords }
        }
    }
    CornerButton { x: 8; y: 8; icon: "arrow_back"; label: I18n.l("Retour", "Back"); onTapped: page.goBack() }
    TText {
        x: 64
        y: 29 - height / 2
        width: page.width - x - 24
        text: series.item.cardTitle
        size: 19
        weight: 600
    }
}
