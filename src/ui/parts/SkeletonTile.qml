import QtQuick
import Tavlo.Ui

/// One of many skeletons, which come in one after the other.
Skeleton {
    id: tile

    required property int index

    NumberAnimation on opacity {
        from: 0
        to: 1
        duration: Perf.anim(260 + 40 * (tile.index % 12))
        easing.type: Easing.OutQuad
    }
}
