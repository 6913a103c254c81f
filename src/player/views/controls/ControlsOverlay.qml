import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The on-screen controls: the title above, the seek bar or the live badge and the buttons below.
Melt {
    id: overlay

    required property Player player
    /// False over a ground that is dark already.
    property bool shaded: true

    readonly property PlayerSession session: player.session
    readonly property bool live: session.playback.isLive
    /// How much of the screen's lower end they take, the seek bar's bubble included.
    readonly property real bottomHeight: live ? 150 : 168
    readonly property bool upperRowFocused: seekBar.activeFocus || liveBadge.focused

    rise: 0
    onUpperRowFocusedChanged: session.controls.setUpperRowFocused(upperRowFocused)

    Connections {
        target: overlay.session.controls

        function onButtonsWanted() { buttons.take() }
        function onUpperRowWanted() { overlay.live ? liveBadge.take() : seekBar.take() }
    }

    Shade {
        anchors.fill: parent
        visible: overlay.shaded
        colors: [C.alpha("black", 0.6), "transparent", C.alpha("black", 0.85)]
        stops: [0, 0.4, 1]
    }

    TFocus {
        id: back
        x: 50
        y: 26
        width: 48
        height: 48
        radius: 24
        ownLook: true
        label: I18n.l("Retour", "Back")
        onTapped: overlay.player.leave()

        Rectangle { anchors.fill: parent; visible: back.highlighted; radius: 24; color: "white" }
        Icon {
            anchors.centerIn: parent
            name: "arrow_back"
            size: 28
            color: back.highlighted ? "#10141C" : "white"
        }
    }
    TText {
        anchors { left: back.right; leftMargin: 8; right: parent.right; rightMargin: 60 }
        anchors.verticalCenter: back.verticalCenter
        text: overlay.session.info.title
        size: 18
        weight: 600
        color: "white"
    }

    SeekBar {
        id: seekBar
        x: 60
        y: buttons.y - height - 10
        width: parent.width - 120
        visible: !overlay.live
        session: overlay.session
    }
    LiveBadge {
        id: liveBadge
        anchors.horizontalCenter: parent.horizontalCenter
        y: buttons.y - height - 14
        visible: overlay.live
        session: overlay.session
    }
    ControlRow {
        id: buttons
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - height - 36
        height: 58
        player: overlay.player
    }
}
