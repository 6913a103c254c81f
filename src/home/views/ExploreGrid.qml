import QtQuick
import Tavlo.Home
import Tavlo.Ui

/// The shortcuts to the sections and tools, on as many lines as they need.
FocusRegion {
    id: explore

    property alias title: heading.text
    required property TileRow shortcuts
    property real inset

    implicitHeight: grid.y + grid.height + 30

    TText { id: heading; x: explore.inset; size: 19; weight: 800; tracking: -0.2 }

    Grid {
        id: grid

        x: explore.inset
        y: heading.height + 14
        width: explore.width - 2 * x
        columns: Math.max(2, Math.min(5, Math.floor(width / 232)))
        spacing: 16

        Repeater {
            model: explore.shortcuts?.tiles ?? null

            QuickCard {
                required property int index

                width: (grid.width - (grid.columns - 1) * grid.spacing) / grid.columns
                onTapped: explore.shortcuts.choose(index)
            }
        }
    }
}
