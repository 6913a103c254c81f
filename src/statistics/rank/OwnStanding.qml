import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// This device's level and counts, and the rules by which they grow.
Column {
    id: standing

    required property RankBoard board

    spacing: 14

    Rectangle {
        width: standing.width
        height: level.height + 40
        radius: 18
        color: C.over(C.alpha(C.accent, 0.14), C.card)
        border.color: C.alpha(C.accent, 0.35)

        Column {
            id: level
            x: 20
            y: 20
            width: parent.width - 40
            spacing: 12

            Row {
                spacing: 18

                TText { anchors.verticalCenter: parent.verticalCenter; text: standing.board.level.icon; size: 52 }
                BigNumber { anchors.verticalCenter: parent.verticalCenter; modelData: standing.board.level; size: 32; captionInk: C.body }
            }
            ProgressBar { width: level.width; height: 8; value: standing.board.progress }
            TText { width: level.width; text: standing.board.outlook; color: C.body }
        }
    }
    Row {
        spacing: 14

        Repeater {
            model: standing.board.counts

            StatCard {
                id: tile

                required property var modelData

                width: (standing.width - 14) / 2
                height: Ui.px(140)

                TText { x: 4; text: tile.modelData.icon; size: 26 }
                BigNumber { x: 4; y: parent.height - height - 2; modelData: tile.modelData }
            }
        }
    }
    TText {
        width: standing.width
        text: I18n.l("Film terminé = 10 pts · Épisode terminé = 5 pts. Un même titre ne recompte qu'après 7 jours.",
                     "Finished film = 10 pts · finished episode = 5 pts. The same title only counts again after 7 days.")
        size: 14
        lines: 0
        color: C.muted
    }
}
