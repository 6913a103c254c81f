import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Whether a channel plays live or behind, and the way back to live.
Row {
    id: badge

    required property PlayerSession session

    readonly property bool focused: back.activeFocus

    function take() { back.take() }

    spacing: 12

    DarkPlate {
        anchors.verticalCenter: parent.verticalCenter
        sidePadding: 13
        topPadding: 7
        border { width: 1; color: C.alpha("white", 0.2) }

        Row {
            spacing: 8

            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                width: 8
                height: 8
                radius: 4
                color: badge.session.live.behind ? "#F59E0B" : "#FF453A"
            }
            TText {
                text: badge.session.live.badge
                size: 13
                weight: 800
                tracking: 0.4
                color: "white"
            }
        }
    }

    TButton {
        id: back
        style: TButton.OverPicture
        height: 34
        radius: 17
        visible: badge.session.live.behind
        icon: "fast_forward-fill"
        text: I18n.l("Revenir au direct", "Back to live")
        textSize: 13
        onTapped: badge.session.live.backToLive()
    }
}
