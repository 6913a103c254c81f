import QtQuick
import Tavlo.Ambience
import Tavlo.Statistics
import Tavlo.Ui

StatCard {
    id: card

    required property Statistics statistics
    property alias columns: grid.columns

    caption: `${I18n.l("Badges", "Badges")} · ${statistics.earnedCount}/${tiles.count}`

    Grid {
        id: grid
        anchors.fill: parent
        spacing: 10

        Repeater {
            id: tiles
            model: card.statistics.badges

            Rectangle {
                id: tile

                required property var modelData
                readonly property bool earned: modelData.isEarned

                width: (grid.width + grid.spacing) / grid.columns - grid.spacing
                height: (grid.height + grid.spacing) / (8 / grid.columns) - grid.spacing
                radius: 14
                color: earned ? C.alpha(C.accent, modelData.isNew ? 0.26 : 0.12) : C.surface
                border.width: modelData.isNew ? 2 : 1
                border.color: modelData.isNew ? C.accent : earned ? C.alpha(C.accent, 0.3) : C.border

                Column {
                    x: 11
                    y: 9
                    width: tile.width - 18

                    Icon { name: tile.modelData.icon; filled: true; size: 28; color: tile.earned ? C.accent3 : C.muted }
                    TText { width: parent.width; topPadding: 4; text: tile.modelData.title; size: 16; weight: 700; fontSizeMode: Text.HorizontalFit; minimumPixelSize: 12; color: tile.earned ? C.text : C.muted }
                    TText { width: parent.width; text: tile.modelData.hint; size: 12; fontSizeMode: Text.HorizontalFit; minimumPixelSize: 10; color: C.muted }
                }
                TText {
                    x: tile.width - width - 11
                    y: 14
                    visible: tile.modelData.isNew
                    text: I18n.l("Nouveau !", "New!")
                    size: 13
                    weight: 700
                    color: C.accent3
                }
                ProgressBar {
                    x: 11
                    y: tile.height - 13
                    width: tile.width - 22
                    visible: !tile.earned
                    value: tile.modelData.current / tile.modelData.target
                }
            }
        }
    }
    Loader { anchors.fill: parent; active: card.statistics.hasNewBadges && !Perf.reduced; sourceComponent: ConfettiBurst {} }
}
