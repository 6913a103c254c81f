import QtQuick
import Tavlo.Ui

/// A long page that Up and Down scroll when there is no tile to go to. Give its one child
/// `width: rowWidth`.
FocusRegion {
    id: root

    /// For content without tiles: the page itself takes the focus.
    property bool autofocus: false
    property alias label: own.label
    readonly property alias view: view
    readonly property alias rowWidth: view.rowWidth
    default property alias content: view.flickableData

    Keys.onUpPressed: event => event.accepted = _go(event.key)
    Keys.onDownPressed: event => event.accepted = _go(event.key)

    function _go(key: int): bool {
        // From a tile that was scrolled away the page scrolls back first.
        const place = FocusNav.placeIn(view, Window.activeFocusItem)
        const inSight = place.y < view.height && place.y + place.height > 0
        const isAtTop = key === Qt.Key_Up && view.atYBeginning
        leftBy = inSight || isAtTop ? FocusRegion.Any : FocusRegion.Left | FocusRegion.Right
        if (!own.activeFocus && FocusNav.move(root, key)) {
            scroller.stop()
            return true
        }
        return scroller.scroll(key)
    }

    FocusTile {
        id: own
        anchors.fill: parent
        focusable: root.autofocus
        autofocus: root.autofocus
        inert: true
    }
    TScroll {
        id: view
        anchors.fill: parent
    }
    ScrollByKeys { id: scroller; view: view }
}
