import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The categories as a column at the left edge, for the layout with a side bar.
FocusRegion {
    id: panel

    required property CategoryEntries categories
    required property bool ofSeries

    /// Makes that entry the one that gets the focus, and gives the list.
    function pointAt(row: int): Item {
        list.currentIndex = row
        return list
    }

    width: 274
    entry: list

    Rectangle {
        anchors.fill: parent
        color: C.alpha(C.surface, 0.78)

        Rectangle { x: parent.width - 1; width: 1; height: parent.height; color: C.border }
        Rectangle { x: 12; y: list.y - 1; width: parent.width - 24; height: 1; color: C.border }
    }

    TText {
        x: 24
        width: parent.width - 48
        height: list.y
        verticalAlignment: Text.AlignVCenter
        text: (panel.ofSeries ? I18n.l("Catégories de séries", "Series categories")
                              : I18n.l("Catégories de films", "Movie categories"))
              + "  (" + panel.categories.shownCount + ")"
        size: 16
        weight: 700
    }

    TList {
        id: list
        y: 56
        width: parent.width - 1
        height: parent.height - y
        spacing: 4
        clearBefore: 52
        clearAfter: 52
        model: panel.categories.entries

        delegate: CategoryTile {
            id: tile

            width: list.rowWidth
            height: Math.max(Ui.px(46), caption.height + 12)
            categories: panel.categories
            radius: 12
            focusScale: 1.03

            Glow {
                anchors.fill: parent
                visible: tile.highlighted
                radius: tile.radius
                blur: 14
                color: C.alpha(C.accent, 0.35)
            }
            Rectangle {
                anchors.fill: parent
                visible: tile.highlighted || tile.isCurrent
                radius: tile.radius
                color: C.alpha(C.accent, tile.highlighted ? 0.3 : 0.16)
                border.width: tile.highlighted ? 2 : 1.5
                border.color: C.alpha(C.accent, tile.highlighted ? 1 : 0.5)
            }
            Icon {
                x: 14
                anchors.verticalCenter: parent.verticalCenter
                name: tile.isOrganizer ? "tune" : ""
                size: 18
                color: tile.highlighted ? C.accent : C.muted
            }
            TText {
                id: caption
                x: tile.isOrganizer ? 40 : 16
                width: (badge.visible ? badge.x : tile.width) - x - 8
                anchors.verticalCenter: parent.verticalCenter
                text: tile.name
                lines: tile.isOrganizer ? 2 : 1
                weight: 600
                color: tile.isCurrent ? C.onTint : C.navIdle
            }
            Rectangle {
                id: badge
                x: tile.width - width - 12
                width: count.width + 18
                height: count.height + 6
                anchors.verticalCenter: parent.verticalCenter
                visible: tile.titles >= 0
                radius: height / 2
                color: tile.isCurrent ? C.alpha(C.accent, 0.28) : C.badge

                TText {
                    id: count
                    anchors.centerIn: parent
                    text: tile.titles
                    size: 12.5
                    weight: 700
                    color: caption.color
                }
            }
        }
    }
}
