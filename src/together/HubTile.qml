import QtQuick
import Tavlo.Ui

/// One of the large actions of the devices' screen.
TFocus {
    id: tile

    property alias icon: pictogram.name
    property alias subtitle: explanation.text

    height: Math.max(84, words.height + 28)
    radius: 14

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.highlighted ? C.over(C.alpha(C.accent, 0.16), C.card) : C.card
        border.color: C.border
    }
    Icon {
        id: pictogram
        x: 22
        anchors.verticalCenter: parent.verticalCenter
        size: 30
        color: C.accent3
    }
    Column {
        id: words
        x: 74
        anchors.verticalCenter: parent.verticalCenter
        width: tile.width - x - 56
        spacing: 3

        TText { width: parent.width; text: tile.label; size: 19; weight: 700; lines: 2 }
        TText { id: explanation; width: parent.width; size: 14.5; color: C.muted; lines: 3 }
    }
    Icon {
        x: tile.width - width - 18
        anchors.verticalCenter: parent.verticalCenter
        name: "chevron_right"
        size: 24
        color: C.muted
    }
}
