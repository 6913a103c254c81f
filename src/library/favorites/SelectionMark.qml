import QtQuick
import Tavlo.Ui

/// Lies over a card while several are being chosen.
Item {
    id: mark

    property bool ticked

    Rectangle {
        x: mark.width - width - 8
        y: 8
        width: 30
        height: 30
        radius: 15
        color: mark.ticked ? C.accent : C.alpha("black", 0.55)
        border { width: 2; color: mark.ticked ? C.accent : "white" }

        Icon { anchors.centerIn: parent; visible: mark.ticked; name: "check"; size: 22; color: "#10141C" }
    }
}
