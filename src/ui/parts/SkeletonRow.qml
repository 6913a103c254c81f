import QtQuick
import Tavlo.Ui

/// In the place of a row of posters that still loads.
Item {
    implicitHeight: posters.y + 232 + 18

    Skeleton { x: 20; width: 190; height: 16 }

    Row {
        id: posters

        x: 16
        y: 24
        spacing: 12

        Repeater {
            model: 10

            SkeletonTile { width: 158; height: 232 }
        }
    }
}
