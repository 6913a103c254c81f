import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// The card of a stream that loads or reconnects.
DarkPlate {
    id: card

    required property Playback playback

    sidePadding: 30
    topPadding: 22
    darkness: 0.7
    radius: 18
    Accessible.role: Accessible.AlertMessage
    Accessible.name: words.text

    Column {
        width: Math.max(words.width, bar.visible ? bar.width : 0, why.visible ? why.width : 0)
        spacing: 12

        TavloSpinner { anchors.horizontalCenter: parent.horizontalCenter }
        TText {
            id: words
            anchors.horizontalCenter: parent.horizontalCenter
            text: card.playback.reconnecting ? I18n.l("Reconnexion en cours…", "Reconnecting…")
                                             : I18n.l("Chargement…", "Loading…")
            size: 16
            color: "white"
        }
        TText {
            id: why
            width: Ui.px(300)
            visible: text !== ""
            text: card.playback.waitReason
            horizontalAlignment: Text.AlignHCenter
            size: 13
            leading: 1.35
            lines: 0
            color: C.alpha("white", 0.75)
        }
        WaitBar {
            id: bar
            anchors.horizontalCenter: parent.horizontalCenter
            width: 180
            height: 5
            visible: value >= 0
            value: card.playback.bufferProgress
        }
    }
}
