import QtQuick
import Tavlo.Ui

/// Draws one ring for the tiles in it and glides it from one to the next. Its child is a row.
Item {
    id: glide

    /// As the tiles have them.
    property real focusScale: 1.06
    property real radius: 8
    /// The list in it, if it scrolls: the ring keeps up with it.
    property Flickable view
    /// False leaves each tile its own ring.
    property bool active: true

    /// How far to the right of their places the tiles are drawn just now. The ring waits for them.
    property real lag: 0

    property bool _scrolling: false

    function _place() {
        const tile = glide.Window.activeFocusItem as TFocus
        if (!active || !tile || tile.ownLook || FocusNav.around(tile, objectName) !== glide) {
            ring.visible = false
            return
        }
        const place = FocusNav.placeIn(glide, tile)
        ring.width = place.width * focusScale
        ring.height = place.height * focusScale
        ring.x = place.x - lag - (ring.width - place.width) / 2
        ring.y = place.y - (ring.height - place.height) / 2
        ring.visible = true
    }

    /// For whoever moves the tiles by other means than the view.
    function follow() {
        _scrolling = true
        Qt.callLater(_place)
    }

    objectName: active ? "glideHighlight" : ""

    Window.onActiveFocusItemChanged: {
        _scrolling = false
        Qt.callLater(_place)
    }

    Connections {
        target: ring.visible ? glide.Window.activeFocusItem : null
        function onXChanged() { glide.follow() }
        function onYChanged() { glide.follow() }
        function onWidthChanged() { glide.follow() }
    }
    Connections {
        target: glide.view
        function onContentXChanged() { glide.follow() }
        function onContentYChanged() { glide.follow() }
        function onContentWidthChanged() { glide.follow() }
    }

    Connections {
        target: (glide.view as ListView)?.currentItem ?? null
        function onXChanged() { glide.follow() }
    }

    component Travel: NumberAnimation {
        property bool quick
        duration: Motion.guide(quick ? 140 : 260)
        easing.type: Easing.BezierSpline
        easing.bezierCurve: quick ? [0.33, 1, 0.68, 1, 1, 1] : [0.2, 1.25, 0.35, 1, 1, 1]
    }

    Rectangle {
        id: ring
        z: 1
        visible: false
        opacity: (glide.Window.activeFocusItem as TFocus)?.highlighted ? 1 : 0
        radius: glide.radius * glide.focusScale
        color: "transparent"
        border.width: Ui.strongFocus ? 0 : 3
        border.color: C.accent

        Behavior on x { enabled: ring.visible; Travel { quick: glide._scrolling } }
        Behavior on y { enabled: ring.visible; Travel { quick: glide._scrolling } }
        Behavior on width { enabled: ring.visible; Travel { quick: glide._scrolling } }
        Behavior on height { enabled: ring.visible; Travel { quick: glide._scrolling } }
    }
}
