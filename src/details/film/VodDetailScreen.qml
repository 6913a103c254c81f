import QtQuick
import Tavlo.Details
import Tavlo.Playback
import Tavlo.Trailers
import Tavlo.Ui

/// The page of a film.
TitleScreen {
    id: page

    property alias item: film.item
    property alias variants: film.variants
    property alias autoplay: film.autoplay

    readonly property TrailerPlayback trailer: film.autoTrailer
    /// The trailer has the window to itself.
    property bool trailerFull: false

    controller: film
    scrolled: scroll.contentY
    parallax: true
    clear: trailerFull
    showsVideo: trailer.showing
    closesOnBack: !trailerFull
    onBack: trailerFull = false
    onShowsVideoChanged: trailerFull = false

    video: Loader {
        anchors.fill: parent
        active: page.trailer.engine !== null
        opacity: page.showsVideo ? 1 : 0
        sourceComponent: PlaybackVideo { engine: page.trailer.engine; fit: PlaybackVideo.Cover }

        Behavior on opacity { NumberAnimation { duration: 600 } }
    }

    FilmPage { id: film }
    TScroll {
        id: scroll

        anchors.fill: parent
        enabled: !page.trailerFull
        opacity: page.trailerFull ? 0 : 1
        gutter: 0
        clearBefore: 64
        clearAfter: foot.height + 28

        Behavior on opacity { NumberAnimation { duration: 400 } }
        Column {
            width: page.width
            topPadding: page.wide ? 64 + Math.max(0, Math.min(420, Math.round(0.3 * page.height) - 64)) : 56
            bottomPadding: 28

            NarrowPoster { width: page.width; visible: !page.wide; screen: page; controller: film }
            FilmHeader { x: page.inset; width: page.textWidth; controller: film }
            TmdbCastRail { width: page.width; inset: page.inset; rails: film.rails }
            Item {
                width: page.width
                height: 22 + pair.height
                visible: film.doubleFeature.titles !== ""

                DoubleFeatureCard {
                    id: pair

                    x: page.inset
                    y: 22
                    width: Math.min(Ui.px(620), page.textWidth)
                    feature: film.doubleFeature
                    onTapped: film.playDoubleFeature()
                }
            }
            TmdbSimilarRail { width: page.width; inset: page.inset; rails: film.rails }
            // No key leads here, so the last tile brings it into view.
            TmdbKeywords { id: foot; x: page.inset; width: page.width - 2 * x; keywords: film.facts.keywords }
        }
    }
    CornerButton {
        x: 8
        y: 8
        visible: opacity > 0
        // The remote has BACK, and needs no button on the scrolled content.
        opacity: !dense || FocusNav.pointerLeads ? 1 : 0
        dense: page.scrolled > 24 && !page.trailerFull
        icon: "arrow_back"
        label: I18n.l("Retour", "Back")
        onTapped: page.goBack()

        Behavior on opacity { NumberAnimation { duration: Perf.anim(160) } }
    }
    Row {
        anchors { right: parent.right; top: parent.top; margins: 8 }
        visible: page.showsVideo
        spacing: 8

        CornerButton {
            icon: page.trailerFull ? "fullscreen_exit" : "fullscreen"
            label: page.trailerFull ? I18n.l("Afficher la fiche", "Show details")
                                    : I18n.l("Bande-annonce en plein cadre", "Trailer front & center")
            onTapped: page.trailerFull = !page.trailerFull
        }
        CornerButton {
            icon: page.trailer.muted ? "volume_off-fill" : "volume_up-fill"
            label: page.trailer.muted ? I18n.l("Son", "Sound") : I18n.l("Muet", "Mute")
            onTapped: page.trailer.muted = !page.trailer.muted
        }
    }
}
