import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Where a zap is going: the channel that the arrows have reached, or the number being typed.
Item {
    id: zap

    required property PlayerSession session

    DarkPlate {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 40
        visible: stepped.text !== ""
        sidePadding: 22
        topPadding: 12
        darkness: 0.72
        radius: 14
        border { width: 1; color: C.accent }

        Row {
            spacing: 10

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: "live_tv"
                size: 20
                color: C.accent3
            }
            TText {
                id: stepped
                width: Math.min(implicitWidth, zap.width * 0.5)
                text: zap.session.zapping.label
                size: 18
                weight: 800
                color: "white"
            }
        }
    }

    DarkPlate {
        x: parent.width - width - 48
        y: 40
        visible: typed.text !== ""
        sidePadding: 20
        topPadding: 12
        darkness: 0.78
        radius: 14
        border { width: 1.5; color: C.accent }

        Column {
            width: Math.max(typed.width, named.width)

            Digits {
                id: typed
                anchors.right: parent.right
                text: zap.session.zapping.number
                size: 30
                weight: 900
                color: C.accent3
            }
            TText {
                id: named
                anchors.right: parent.right
                width: Math.min(implicitWidth, zap.width * 0.5)
                text: zap.session.zapping.numberName
                      || I18n.l("Aucune chaîne à ce numéro", "No channel at this number")
                size: 13.5
                weight: 700
                color: zap.session.zapping.numberName ? "white" : C.muted
            }
        }
    }
}
