import QtQuick
import Tavlo.Live
import Tavlo.Ui

/// The categories, as a column at the left edge.
FocusRegion {
    id: column

    property alias live: list.live

    function pointAt(key) { return list.pointAt(key) }

    width: 251
    entry: list
    leftBy: FocusRegion.Up | FocusRegion.Left | FocusRegion.Right

    Rectangle {
        anchors.fill: parent
        color: C.alpha(C.surface, 0.78)

        Rectangle { x: parent.width - 1; width: 1; height: parent.height; color: C.border }
        Rectangle { y: list.y - 1; width: parent.width; height: 1; color: C.border }
    }
    TText {
        x: 24
        height: list.y
        verticalAlignment: Text.AlignVCenter
        text: I18n.l("CHAÎNES TV", "TV CHANNELS")
        size: 11
        weight: 800
        tracking: 3
        color: C.isLight ? C.accent3 : C.accent
    }

    CategoryList {
        id: list

        y: 44
        width: parent.width - 1
        height: parent.height - y
        gutter: 0
        clearBefore: 52
        clearAfter: 52
        delegate: CategoryTile {
            id: tile

            width: list.width
            height: Ui.px(50)
            tv: list.live
            radius: 0

            Shade {
                anchors.fill: parent
                visible: tile.selected
                colors: [C.accent, C.accent2]
                from: Qt.point(0, 0.5)
                to: Qt.point(1, 0.5)
            }
            Rectangle {
                anchors.fill: parent
                visible: tile.highlighted
                color: tile.selected ? "transparent" : C.alpha(C.accent, 0.16)
                // The accent's ring can't be seen on the accent.
                border { width: tile.selected ? 6 : 0; color: C.surface }
            }
            Rectangle { y: parent.height - 1; width: parent.width; height: 1; color: C.border }
            FocusMarquee {
                x: 24
                width: parent.width - 40
                anchors.verticalCenter: parent.verticalCenter
                text: tile.name
                active: tile.highlighted
                size: 15
                weight: tile.selected ? 700 : 500
                color: tile.selected ? (C.isLight ? "white" : "black")
                     : tile.highlighted ? C.accent3 : C.muted
            }
        }
    }
}
