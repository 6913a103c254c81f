import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The small window's controls, which are there for the mouse alone.
MouseArea {
    id: overlay

    required property Player player

    readonly property bool _playing: player.session.playback.transportPlaying

    cursorShape: Qt.ArrowCursor
    onDoubleClicked: player.window.toggleMini()

    HoverHandler { id: hover }

    Rectangle {
        anchors.fill: parent
        color: C.alpha("black", 0.38)
        opacity: hover.hovered ? 1 : 0
        visible: opacity > 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(150) } }

        Row {
            anchors.centerIn: parent
            spacing: 18

            ControlButton {
                session: overlay.player.session
                focusable: false
                primary: true
                icon: overlay._playing ? "pause-fill" : "play_arrow-fill"
                label: overlay._playing ? I18n.l("Pause", "Pause") : I18n.l("Lecture", "Play")
                tooltip: label
                onTapped: session.playback.togglePlay()
            }
            ControlButton {
                session: overlay.player.session
                focusable: false
                icon: "open_in_full"
                label: I18n.l("Agrandir", "Back to full size")
                tooltip: label
                onTapped: overlay.player.window.toggleMini()
            }
        }
    }
}
