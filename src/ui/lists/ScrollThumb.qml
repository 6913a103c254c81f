import QtQuick
import Tavlo.Ui

/// Shows at the right edge of a view that there is more to read, and where one is. Make it the
/// view's sibling.
Rectangle {
    required property Flickable view
    /// How far it keeps from the view's corners, and from its edge.
    property real endInset: 0
    property real sideInset: 0

    readonly property real _track: view.height - 2 * endInset
    readonly property real _hidden: view.topMargin + view.contentHeight + view.bottomMargin - view.height
    readonly property bool scrolls: _hidden >= 1

    x: view.x + view.width - width - sideInset
    y: view.y + endInset + (_track - height) * (view.contentY - view.originY + view.topMargin) / Math.max(1, _hidden)
    width: 3
    height: scrolls ? Math.max(16, _track * view.height / (view.height + _hidden)) : _track
    visible: scrolls
    radius: 2
    color: C.ink(0.3)
}
