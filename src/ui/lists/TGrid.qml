import QtQuick
import Tavlo.Ui

/// A grid for the remote control. Delegates are reused: they bind everything to required
/// properties and keep no state.
GridView {
    id: root

    /// Room around the rows, inside the clipped area, for rings and glows. To line the rows up
    /// with their neighbours, give the view `anchors.margins: -gutter`.
    property real gutter: 12
    /// The view fades out over this length at the bottom, where more follows.
    property real fade: 0
    /// How far the focused row stays from the edges.
    property real clearBefore: Math.max(12, topMargin)
    property real clearAfter: Math.max(12, fade, bottomMargin)
    /// The width that the cells of a row share: `cellWidth: Math.floor(rowWidth / columns)`.
    readonly property real rowWidth: width - leftMargin - rightMargin

    /// The cell width nearest to this one that fills the rows.
    function cellWidthNear(wanted: real): real {
        return Math.max(1, Math.floor(rowWidth / Math.max(1, Math.round(rowWidth / wanted))))
    }
    /// The greatest one up to this that fills the rows.
    function cellWidthUpTo(most: real): real {
        return Math.max(1, Math.floor(rowWidth / Math.max(1, Math.ceil(rowWidth / most))))
    }

    leftMargin: gutter
    rightMargin: gutter
    topMargin: gutter
    bottomMargin: gutter
    boundsBehavior: Flickable.StopAtBounds
    pixelAligned: true
    clip: true
    reuseItems: true
    cacheBuffer: Perf.cacheExtent
    // The navigator moves the focus and scrolls; the view only keeps the current row alive.
    keyNavigationEnabled: false
    highlightFollowsCurrentItem: false
    onCurrentItemChanged: if (model && model.shown) model.current = currentIndex

    WheelSteps { view: root }

    layer.enabled: fade > 0 && !Perf.reduced && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: EdgeFade { view: root }
}
