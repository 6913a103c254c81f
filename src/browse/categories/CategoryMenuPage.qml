import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The page "category_menu", under the capsule. It answers true when it has nothing to list.
Page {
    id: page

    property alias ofSeries: controller.ofSeries
    readonly property int _columns: width >= 1200 ? 4 : 3

    kind: Page.Dialog
    color: C.alpha("black", 0.5)

    MouseArea {
        anchors.fill: parent
        onClicked: page.goBack()
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 56 + 8 * page.presence
        width: Math.min(page.width - 80, Ui.px(860))
        height: Math.min(grid.y + (controller.loading ? 84 : grid.wholeHeight),
                         Math.max(page.height - 150, 240))
        opacity: page.presence

        Glow { anchors.fill: parent; radius: 18; blur: 44; offsetY: 16; color: C.alpha("black", 0.55) }
        Rectangle {
            anchors.fill: parent
            radius: 18
            color: C.alpha(C.isLight ? C.surface : "#0b1020", 0.95)
            border.color: C.alpha(C.accent, 0.35)
        }
        MouseArea { anchors.fill: parent }

        TText {
            id: heading
            x: 24
            y: 16
            text: (page.ofSeries ? I18n.l("SÉRIES", "SERIES") : I18n.l("FILMS", "MOVIES"))
                  + (controller.loading ? "" : " · " + controller.categories.shownCount + " "
                                               + I18n.plural(controller.categories.shownCount, I18n.l("catégorie", "category"),
                                                             I18n.l("catégories", "categories")))
            size: 12
            weight: 800
            tracking: 2
            color: C.muted
        }
        TText {
            x: parent.width - width - 24
            anchors.baseline: heading.baseline
            text: I18n.l("RETOUR pour fermer", "BACK to close")
            size: 11
            color: C.alpha(C.muted, 0.7)
        }
        Spinner {
            anchors.horizontalCenter: parent.horizontalCenter
            y: grid.y + 22
            visible: controller.loading
            size: 26
        }

        TGrid {
            id: grid

            readonly property real wholeHeight: Math.ceil(count / page._columns) * cellHeight
                                                + topMargin + bottomMargin

            y: heading.y + heading.height
            width: parent.width
            height: parent.height - y
            visible: !controller.loading
            gutter: 14
            topMargin: 10
            cellWidth: Math.floor(rowWidth / page._columns)
            cellHeight: Ui.px(44) + 6
            model: controller.categories.entries
            onVisibleChanged: if (visible) FocusNav.give(grid)

            delegate: CategoryTile {
                id: tile

                readonly property bool isAll: !isCategory && !isOrganizer

                width: grid.cellWidth - 8
                height: grid.cellHeight - 6
                transform: Translate { x: 4 }
                categories: controller.categories
                focusScale: 1.04
                autofocus: isAll

                Glow {
                    anchors.fill: parent
                    visible: tile.highlighted
                    radius: tile.radius
                    blur: 16
                    color: C.alpha(C.accent, 0.4)
                }
                Rectangle {
                    anchors.fill: parent
                    radius: tile.radius
                    color: tile.highlighted ? C.alpha(C.accent, 0.3)
                         : tile.isCurrent ? C.alpha(C.accent, 0.18)
                         : tile.isAll ? C.alpha(C.accent, 0.08) : C.alpha(C.card, 0.55)
                    border.width: tile.highlighted ? 1.6 : 1
                    border.color: tile.highlighted ? C.accent
                                : tile.isCurrent ? C.alpha(C.accent, 0.55)
                                : tile.isAll ? C.alpha(C.accent, 0.35) : C.border
                }
                Icon {
                    id: mark
                    x: 10
                    anchors.verticalCenter: parent.verticalCenter
                    name: tile.isCurrent ? "check" : tile.isOrganizer ? "tune" : ""
                    size: 16
                    color: tile.isCurrent ? C.accent3 : C.muted
                }
                FocusMarquee {
                    x: mark.name === "" ? 12 : 32
                    width: count.x - x - (count.text === "" ? 0 : 8)
                    anchors.verticalCenter: parent.verticalCenter
                    text: tile.name
                    size: 13.5
                    weight: tile.isAll || tile.isCurrent ? 800 : 600
                    active: tile.highlighted
                }
                TText {
                    id: count
                    x: tile.width - width - 12
                    anchors.verticalCenter: parent.verticalCenter
                    text: tile.titles > 0 ? tile.titles : ""
                    size: 11.5
                    weight: 800
                    color: tile.highlighted || tile.isCurrent ? C.accent3 : C.muted
                }
            }
        }
    }

    Connections {
        target: controller.categories

        function onFocusWanted(row) {
            grid.currentIndex = row
            FocusNav.give(grid)
        }
    }

    MegaMenu { id: controller }
}
