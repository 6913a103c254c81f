import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// How far a run of seek presses has gone, on the side that it goes to.
DarkPlate {
    id: badge

    required property int seconds

    x: parent.width * (seconds > 0 ? 0.775 : 0.225) - width / 2
    anchors.verticalCenter: parent.verticalCenter
    visible: seconds !== 0
    sidePadding: 20
    topPadding: 12
    darkness: 0.55

    Row {
        spacing: 8
        layoutDirection: badge.seconds > 0 ? Qt.LeftToRight : Qt.RightToLeft

        TText { text: Math.abs(badge.seconds) + " s"; size: 20; weight: 800; color: "white" }
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: badge.seconds > 0 ? "fast_forward-fill" : "fast_rewind-fill"
            size: 26
            color: "white"
        }
    }
}
