import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// A `PersonRow`.
SmallCard {
    id: card

    required property string name
    required property string photo
    required property string knownFor

    label: name
    debugLabel: "person-card"

    NetImage {
        id: portrait

        x: 8
        y: 8
        width: 64
        height: 64
        url: card.photo
        pictureWidth: 120
        alignment: Qt.point(0.5, 0.3)
        radius: 10
        fallback: Rectangle {
            radius: 10
            color: C.ink(0.1)

            Icon { anchors.centerIn: parent; name: "person-fill"; size: 28; color: C.muted }
        }
    }
    Column {
        anchors { left: portrait.right; right: parent.right; margins: 12; verticalCenter: parent.verticalCenter }

        TText { width: parent.width; text: card.name; size: 16; weight: 700 }
        TText { width: parent.width; visible: text !== ""; text: card.knownFor; size: 12.5; color: C.muted }
    }
}
