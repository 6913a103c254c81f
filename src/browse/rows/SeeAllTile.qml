import QtQuick
import Tavlo.Ui

/// The last tile of a row.
TFocus {
    id: tile

    label: I18n.l("Voir tout", "See all")
    radius: 8
    focusScale: 1.06
    ownLook: true

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.highlighted ? C.over(C.alpha(C.accent, 0.18), C.card) : C.card
        border.width: tile.highlighted ? 3 : 1
        border.color: tile.highlighted ? C.accent : C.border
    }
    Column {
        anchors.centerIn: parent
        spacing: 10

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 46
            height: 46
            radius: 23
            color: C.alpha(C.accent, tile.highlighted ? 0.35 : 0.14)
            border.color: tile.highlighted ? C.accent3 : C.alpha(C.accent, 0.5)

            Icon { anchors.centerIn: parent; name: "arrow_forward"; color: tile.highlighted ? C.focus : C.accent3 }
        }
        TText { text: tile.label; weight: 800; color: tile.highlighted ? C.focus : C.text }
    }
}
