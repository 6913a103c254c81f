import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Says that the channel on screen is being recorded.
DarkPlate {
    property alias text: caption.text

    darkness: 0.7
    radius: 10
    sidePadding: 12
    topPadding: 7
    border { width: 1; color: "#EF4444" }

    Row {
        spacing: 6

        Icon { anchors.verticalCenter: parent.verticalCenter; name: "fiber_manual_record-fill"; size: 14; color: "#EF4444" }
        TText { id: caption; size: 12.5; weight: 800; color: "white" }
    }
}
