import QtQuick
import Tavlo.Live
import Tavlo.Ui

/// The categories in a narrow window, as a row of chips.
FocusRegion {
    property alias live: list.live

    function pointAt(key) { return list.pointAt(key) }

    height: 52
    entry: list

    Rectangle {
        anchors.fill: parent
        color: C.surface

        Rectangle { y: parent.height - 1; width: parent.width; height: 1; color: C.border }
    }

    CategoryList {
        id: list

        y: 8
        width: parent.width
        height: 36
        orientation: ListView.Horizontal
        spacing: 8
        delegate: CategoryTile {
            id: chip

            width: caption.width + 32
            height: list.height
            tv: list.live
            radius: height / 2
            focusScale: 1.04

            Rectangle {
                anchors.fill: parent
                radius: chip.radius
                color: chip.selected ? C.accent : C.card
                border.color: chip.selected ? C.accent : C.border
            }
            TText {
                id: caption
                anchors.centerIn: parent
                width: Math.min(implicitWidth, 220)
                text: chip.name
                size: 13
                weight: 600
                color: chip.selected ? (C.isLight ? "white" : "black") : C.text
            }
        }
    }
}
