pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ui

/// In the place of a wall of posters that still loads.
Item {
    id: wall

    /// The greatest width of a tile.
    property real extent: Responsive.posterExtent

    clip: true

    Grid {
        id: grid

        readonly property real room: wall.width - 2 * padding + spacing

        padding: 16
        spacing: 14
        columns: Math.max(1, Math.ceil(room / (wall.extent + spacing)))

        Repeater {
            model: 18

            SkeletonTile {
                width: Math.max(0, grid.room / grid.columns - grid.spacing)
                height: width * 86 / 55
            }
        }
    }
}
