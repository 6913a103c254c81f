import QtQuick
import Tavlo.Live
import Tavlo.Ui

/// What the category column and the row of chips share: a list that is entered at the selected
/// category.
TList {
    id: list

    required property LiveTv live

    readonly property string _selected: live.channels.category
    readonly property bool _holdsFocus: FocusNav.holds(list, FocusNav.pageOf(list)?.focusedTile ?? null)

    /// Makes that entry the one that gets the focus, and gives the list.
    function pointAt(key) {
        currentIndex = live.categories.rowOf(key)
        return list
    }

    function _showSelected() {
        if (!visible || _holdsFocus)
            return
        pointAt(_selected)
        // A chip at the very edge of the window would be cut by it.
        positionViewAtIndex(currentIndex, orientation === ListView.Horizontal ? ListView.Center : ListView.Contain)
    }

    model: live.categories.entries
    // The section may be built, and its categories arrive, while nobody sees it.
    on_SelectedChanged: Qt.callLater(_showSelected)
    on_HoldsFocusChanged: Qt.callLater(_showSelected)
    onVisibleChanged: Qt.callLater(_showSelected)
    onCountChanged: Qt.callLater(_showSelected)
    onHeightChanged: Qt.callLater(_showSelected)
}
