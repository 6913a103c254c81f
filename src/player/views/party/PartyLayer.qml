import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// What the party says over the picture: reactions that float up, and the line that has just come.
Item {
    id: party

    required property PartyChat chat

    Repeater {
        model: party.chat.reactions
        delegate: SaidText {
            id: reaction

            required property string emoji
            required property real across
            property real risen: 0

            // Beside the open panel, which covers most of where they would rise.
            x: (party.width - (party.chat.isOpen ? 360 : 0)) * across
            y: party.height * (1 - 0.45 * risen) - 90 - height
            mostWidth: 120
            opacity: 1 - risen
            text: emoji
            loneSize: 46

            NumberAnimation { target: reaction; property: "risen"; to: 1; duration: 2500; running: true }
        }
    }

    Rectangle {
        x: party.width - width - 18
        y: 70
        width: flash.width + 28
        height: flash.height + 20
        visible: party.chat.flashWords !== ""
        radius: 14
        color: C.alpha("black", 0.72)

        Row {
            id: flash
            anchors.centerIn: parent

            TText {
                id: sender
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, 150)
                text: "💬 " + party.chat.flashFrom + " · "
                size: 13.5
                weight: 700
                color: C.accent3
            }
            SaidText {
                anchors.verticalCenter: parent.verticalCenter
                mostWidth: 352 - sender.width
                text: party.chat.flashWords
                loneSize: 26
                lines: 2
                color: "white"
            }
        }
    }
}
