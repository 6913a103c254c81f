import QtQuick
import Tavlo.Ui

/// Lies on a card that comes from another source than the current one, and names that source.
Rectangle {
    id: chip

    property string label

    width: row.width + 12
    height: row.height + 6
    radius: 6
    color: C.alpha("black", 0.72)
    border.color: C.alpha(C.accent, 0.7)

    Row {
        id: row
        anchors.centerIn: parent
        spacing: 3

        Icon { anchors.verticalCenter: parent.verticalCenter; name: "swap_horiz"; size: 12; color: C.accent }
        TText {
            text: chip.label.length > 14 ? chip.label.slice(0, 13) + "…" : chip.label
            size: 10
            weight: 800
            color: C.accent
        }
    }
}
