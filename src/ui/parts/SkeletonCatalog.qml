import QtQuick
import Tavlo.Ui

/// In the place of a catalog page that still loads.
Item {
    id: page

    clip: true

    Skeleton { x: 20; y: 14; width: 100; height: 150 }

    Item {
        x: 136
        y: 14
        width: page.width - x - 20

        Skeleton { width: 260; height: 20 }
        Skeleton { y: 30; width: 180; height: 12 }
        Skeleton { y: 56; width: parent.width; height: 12 }
        Skeleton { y: 74; width: parent.width; height: 12 }
    }

    Column {
        y: 178

        SkeletonRow { width: page.width }
        SkeletonRow { width: page.width }
    }
}
