import QtQuick
import Tavlo.Ui

/// One part of a step: centred, `gap` below the part before, and rising into place after `delay`.
Item {
    id: part

    default property alias content: entrance.data
    property real gap: 0
    property alias delay: entrance.step

    anchors.horizontalCenter: parent.horizontalCenter
    width: Math.min(entrance.implicitWidth, parent.width)
    height: gap + entrance.implicitHeight

    Entrance {
        id: entrance
        y: part.gap
        width: part.width
        index: 1
        step: 0
        rise: 18
        duration: 500
    }
}
