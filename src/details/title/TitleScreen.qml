import QtQuick
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Details
import Tavlo.Ui

/// The ground of a film's and a series' page: the backdrop or, without one, the cover on its wash.
Page {
    id: page

    required property TitlePage controller
    /// How far the content is scrolled.
    property real scrolled: 0
    /// Takes the veils off the picture.
    property alias clear: backdrop.clear
    /// Lies between the picture and its veils.
    property alias video: backdrop.video
    property bool showsVideo: false
    property bool parallax: false
    /// The poster card that led here, in the window; empty when it was something else.
    property rect cardPlace

    readonly property bool wide: width >= 640
    /// Where the content begins.
    readonly property real inset: wide ? 48 : 24
    readonly property bool showsCover: width >= 1000 && (controller.artwork.lacksBackdrop || backdrop.failed)
    /// The width of the content beside the cover.
    readonly property real textWidth: (showsCover ? cover.x - 32 : width - (wide ? 40 : 24)) - inset
    /// They take the whole width, so the cover must leave with the header.
    readonly property bool _hasRails: controller.rails.cast.count + controller.rails.similar.count > 0

    ImmersiveBackdrop {
        id: backdrop

        y: page.parallax && !Perf.reduced ? -0.05 * Math.max(0, Math.min(page.scrolled, 400)) : 0
        width: page.width
        height: page.height
        url: page.controller.artwork.backdrop
        cover: page.controller.item.cover
        name: page.controller.item.cardTitle
        tint: page.controller.artwork.tint
        scrolled: page.clear ? 0 : page.scrolled
        longTexts: true
    }
    Loader {
        id: cover

        x: page.width - width - Math.round(page.width * 0.07)
        y: Math.round(page.height * 0.26 - (page._hasRails ? page.scrolled : 0))
        width: Math.round(Math.max(280, page.height * 0.3))
        height: width * 1.5
        active: page.showsCover && !page.showsVideo
        sourceComponent: Entrance {
            Glow { anchors.fill: parent; radius: 12; blur: 40; offsetY: 14; color: "#66000000" }
            AutoPoster { anchors.fill: parent; item: page.controller.item; pictureWidth: 280; radius: 12 }
            Rectangle { anchors.fill: parent; radius: 12; color: "transparent"; border.color: C.ink(0.14) }
        }
    }
}
