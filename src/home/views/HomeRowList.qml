import QtQuick
import Tavlo.Home
import Tavlo.Ui

/// The home's rows. One that arrives late never moves the row that has the focus.
TList {
    id: list

    required property HomeSection section
    property real inset
    /// The focused row goes to the top, where it fits.
    property bool pinned: false

    /// Where the focused row lay on the screen before the rows changed.
    property var _held: null
    property bool _wasAtTop: true
    /// Room below a short list, without which it couldn't stay where it is.
    property real _slack: 0

    /// Where only one row fits, the last goes to the top too: half of another would look cut.
    readonly property real _roomForLast: pinned && height < 450 && currentItem && currentIndex === count - 1
                                         ? height - currentItem.height - topMargin - (footerItem?.height ?? 0) : 0

    /// Of the home's own page: a film's page may lie above it, under which rows come too.
    readonly property Item _focusedTile: {
        const tile = FocusNav.pageOf(list)?.focusedTile ?? null
        return FocusNav.holds(list, tile) ? tile : null
    }
    /// The tile on which the user came down while there were only the shortcuts. Until the focus is
    /// moved, it goes on to what takes their place at the top.
    property Item _cameTo: null
    property bool _wasFocused: false

    function _hold() {
        const stays = currentItem && _focusedTile && _focusedTile !== _cameTo
        _held = stays ? { row: currentItem, y: currentItem.y - contentY } : null
        _wasAtTop = atYBeginning
    }

    function _restore() {
        forceLayout()
        if (_held && _held.row === currentItem) {
            const wanted = currentItem.y - _held.y
            _slack = Math.max(0, wanted + height - originY - contentHeight - 40)
            contentY = Math.max(wanted, originY - topMargin)
        } else if (_wasAtTop) {
            positionViewAtBeginning()
            contentY = originY - topMargin
            currentIndex = 0
            if (_cameTo && FocusNav.give(list))
                _cameTo = _focusedTile
        }
        _held = null
    }

    on_FocusedTileChanged: {
        if (!_focusedTile)
            _cameTo = null
        else if (!_wasFocused && currentIndex === 0 && currentItem?.form === "explore")
            _cameTo = _focusedTile
        _wasFocused = !!_focusedTile
    }

    gutter: 0
    topMargin: 12
    bottomMargin: Math.max(40 + _slack, _roomForLast)
    fade: 40
    // In a low window, too, a row keeps its title: it rather loses a little at the bottom. But of
    // the shortcuts that would be the last line, which may have the focus. Below the last row there
    // is only a line to read: it comes into view with the tiles above it.
    clearAfter: {
        const isGrid = currentItem?.form === "explore"
        const isLast = currentIndex === count - 1
        const mayLose = isGrid ? 30 - fade : 60
        const fits = pinned && currentItem && currentItem.height - mayLose <= height - topMargin
        if (fits && !(isGrid && isLast))
            return height
        if (isLast)
            return 30 + (footerItem?.height ?? 0) + bottomMargin
        return isGrid ? fade : 12
    }
    // Few rows, each of its own kind: all are built ahead, between frames, and kept.
    reuseItems: false
    cacheBuffer: 6000
    model: section?.rows ?? null

    delegate: HomeRowView {
        width: list.width
        inset: list.inset
        posterScale: list.section?.posterScale ?? 1
        // A row that comes while the user is on the way shouldn't wait for its turn.
        plays: list.atYBeginning
    }

    footer: Item {
        width: list.width
        height: expiry.height

        TText {
            id: expiry
            x: list.inset
            text: list.section?.header.expiry ?? ""
            size: 12
            color: C.muted
        }
        TText {
            x: list.width - width - list.inset - 60
            text: list.section?.header.profileName ?? ""
            size: 12
            color: C.muted
        }
        // The subscription may have ended, or been renewed, since the home was last seen.
        Sight {
            anchors.fill: parent
            onSeenChanged: if (seen) list.section?.header.learnExpiry()
        }
    }

    Connections {
        target: list.section
        function onRowsAboutToChange() { list._hold() }
    }
    Connections {
        target: list.model
        function onShown() { list._restore() }
    }
}
