import QtQuick
import Tavlo.Ui

/// One answer to a question of the evening.
TFocus {
    id: card

    property alias icon: pictogram.name

    radius: 18
    focusScale: 1.04

    Rectangle {
        anchors.fill: parent
        radius: card.radius
        color: card.highlighted ? C.over(C.alpha(C.accent, 0.2), C.card) : C.alpha(C.card, 0.8)
        border.color: C.border
    }
    Column {
        anchors.centerIn: parent
        spacing: 14

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 72
            height: 72
            radius: 36
            color: C.alpha(C.accent, card.highlighted ? 0.22 : 0.1)

            Icon { id: pictogram; anchors.centerIn: parent; size: 38; filled: true; color: C.accent3 }
        }
        TText { width: card.width - 24; horizontalAlignment: Text.AlignHCenter; text: card.label; size: 19; weight: 700; lines: 2 }
    }
}
