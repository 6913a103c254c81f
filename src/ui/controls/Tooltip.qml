import QtQuick
import Tavlo.Ui

/// The name of a tile, below it, once the mouse has rested there. It lies over the whole window,
/// so that no list cuts it.
Item {
    id: tip

    required property var target
    property string text

    Countdown {
        interval: Ui.tooltipDelay
        running: tip.target.hovered
        onElapsed: {
            const at = tip.target.mapToItem(null, tip.target.width / 2, tip.target.height + 6)
            plate.x = Math.max(4, Math.min(at.x - plate.width / 2, tip.Window.width - plate.width - 4))
            plate.y = Math.min(at.y, tip.Window.height - plate.height - 4)
            plate.due = true
        }
    }

    Rectangle {
        id: plate

        property bool due: false

        parent: tip.Window.contentItem
        visible: due && tip.target.hovered
        width: words.implicitWidth + 20
        height: words.implicitHeight + 12
        radius: 8
        color: C.badge
        border.color: C.border

        TText { id: words; anchors.centerIn: parent; text: tip.text; size: 13; weight: 500 }
    }
}
