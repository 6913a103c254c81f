import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// Eight weeks, one column each; today is the last cell of the last.
StatCard {
    id: map

    property alias days: cells.model

    caption: I18n.l("2 derniers mois", "Last 2 months")

    Grid {
        id: grid
        anchors.fill: parent
        rows: 7
        flow: Grid.TopToBottom
        spacing: 3

        Repeater {
            id: cells

            Rectangle {
                required property real modelData

                width: (grid.width - 7 * grid.spacing) / 8
                height: (grid.height - 6 * grid.spacing) / 7
                radius: 3
                color: modelData > 0 ? C.alpha(C.accent, 0.25 + 0.75 * modelData) : C.ink(0.05)
            }
        }
    }
}
