import QtQuick
import Tavlo.Ui

/// A list for the remote control, downwards or, with `orientation: ListView.Horizontal`, sideways.
/// Delegates are reused: they bind everything to required properties and keep no state.
ListView {
    id: root

    /// Room around the rows, inside the clipped area, for rings and glows. To line the rows up
    /// with their neighbours, give the view `anchors.margins: -gutter`.
    property real gutter: 12
    /// The view fades out over this length at the bottom, where more follows.
    property real fade: 0
    /// How far the focused row stays from the edges.
    property real clearBefore: Math.max(12, _sideways ? leftMargin : topMargin)
    property real clearAfter: Math.max(12, fade, _sideways ? rightMargin : bottomMargin)
    /// The width for a delegate of a list that runs downwards.
    readonly property real rowWidth: width - leftMargin - rightMargin
    /// By a finger or by the wheel, of which `moving` doesn't tell.
    readonly property bool scrolling: moving || wheel.running

    readonly property bool _sideways: orientation === ListView.Horizontal

    leftMargin: gutter
    rightMargin: gutter
    topMargin: _sideways ? 0 : gutter
    bottomMargin: _sideways ? 0 : gutter
    boundsBehavior: Flickable.StopAtBounds
    pixelAligned: true
    clip: !_sideways // it would cut the ring of a poster that has grown
    reuseItems: true
    cacheBuffer: Perf.cacheExtent
    // The navigator moves the focus and scrolls; the view only keeps the current row alive.
    keyNavigationEnabled: false
    highlightFollowsCurrentItem: false
    onCurrentItemChanged: if (model && model.shown) model.current = currentIndex

    WheelSteps { id: wheel; view: root.snapMode === ListView.NoSnap ? root : null }

    layer.enabled: fade > 0 && !Perf.reduced && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: EdgeFade { view: root }
}
