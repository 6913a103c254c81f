import QtQuick
import Tavlo.Ui

/// Scrolls one child, a form for example, after the focus. Give the child `width: rowWidth`.
Flickable {
    id: root

    /// Room around the rows, inside the clipped area, for rings and glows. To line the rows up
    /// with their neighbours, give the view `anchors.margins: -gutter`.
    property real gutter: 12
    /// The view fades out over this length at the bottom, where more follows.
    property real fade: 0
    /// How far the focused tile stays from the edges.
    property real clearBefore: Math.max(12, topMargin)
    property real clearAfter: Math.max(12, fade, bottomMargin)
    readonly property real rowWidth: width - leftMargin - rightMargin

    leftMargin: gutter
    rightMargin: gutter
    topMargin: gutter
    bottomMargin: gutter
    boundsBehavior: Flickable.StopAtBounds
    pixelAligned: true
    contentWidth: rowWidth
    contentHeight: contentItem.childrenRect.height
    flickableDirection: Flickable.VerticalFlick
    clip: true

    WheelSteps { view: root }

    layer.enabled: fade > 0 && !Perf.reduced && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: EdgeFade { view: root }
}
