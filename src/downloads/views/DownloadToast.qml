import QtQuick
import Tavlo.Ui

/// The page "download_toast": takes the focus for a moment, and answers true for "View".
Page {
    id: page

    property string text
    readonly property bool takesFocus: true

    kind: Page.Toast

    Countdown { interval: 6000; running: true; onElapsed: page.close() }
    Rectangle {
        id: card

        anchors.horizontalCenter: parent.horizontalCenter
        y: page.height - height - 20 + 0.3 * height * (1 - page.presence)
        width: Math.min(Ui.px(560), page.width - 40)
        height: Math.max(buttons.height, message.height) + 20
        radius: 14
        color: C.badge
        border.color: C.ink(0.14)
        opacity: page.presence

        Glow { anchors.fill: parent; radius: card.radius; blur: 24; offsetY: 8; color: C.alpha("black", C.isLight ? 0.16 : 0.5) }
        Icon { x: 18; anchors.verticalCenter: parent.verticalCenter; name: "download"; size: 22; color: C.accent3 }
        TText {
            id: message

            anchors { left: parent.left; right: buttons.left; leftMargin: 52; rightMargin: 12; verticalCenter: parent.verticalCenter }
            text: page.text
            size: 16
            weight: 600
            lines: 3
        }
        Row {
            id: buttons

            anchors { right: parent.right; rightMargin: 10; verticalCenter: parent.verticalCenter }
            spacing: 8

            TButton {
                anchors.verticalCenter: parent.verticalCenter
                text: I18n.l("Voir", "View")
                color: C.accent
                verticalPadding: 8
                autofocus: true
                onTapped: page.close(true)
            }
            IconButton { icon: "close"; label: I18n.l("Fermer", "Close"); tooltip: ""; onTapped: page.close() }
        }
    }
}
