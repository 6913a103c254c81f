import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// The one long wait for a source that is too slow, with its countdown and the way to skip it.
Rectangle {
    id: panel

    required property SteadyWait steady

    color: C.alpha("black", 0.55)

    DarkPlate {
        anchors.centerIn: parent
        scale: Math.min(1, (panel.width - 24) / width, (panel.height - 24) / height)
        sidePadding: 30
        topPadding: 28
        darkness: 0.8
        radius: 18

        Column {
            width: Ui.px(400)
            spacing: 14

            CentredText {
                text: panel.steady.title
                size: 24
                weight: 800
                color: "white"
                Accessible.role: Accessible.AlertMessage
                Accessible.name: text
            }
            CentredText {
                text: I18n.l("Ta source est plus lente que la vidéo en ce moment : Tavlo prend de l’avance pour t’éviter les coupures.",
                             "Your source is slower than the video right now: Tavlo is building a lead to spare you the interruptions.")
                size: 14.5
                leading: 1.4
                color: C.alpha("white", 0.75)
            }
            WaitBar { width: parent.width; height: 5; value: panel.steady.progress }
            Item { width: 1; height: 1 }
            TButton {
                anchors.horizontalCenter: parent.horizontalCenter
                style: TButton.OverPicture
                primary: true
                autofocus: true
                icon: "play_arrow"
                text: I18n.l("Lancer maintenant", "Play now")
                onTapped: panel.steady.playNow()
            }
            CentredText {
                text: I18n.l("Avec des chargements en cours de route", "With loading along the way")
                size: 12.5
                color: C.alpha("white", 0.6)
            }
        }
    }
}
