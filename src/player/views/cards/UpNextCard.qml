import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Offers the title that follows, and counts down to it.
Rectangle {
    id: card

    required property EndCards cards
    property string heading
    property string playText
    property string stopText

    signal play()
    signal stop()

    width: Math.max(Ui.px(360), playButton.implicitWidth + stopButton.width + 38)
    height: lines.height + 28
    radius: 14
    color: C.alpha("black", 0.92)
    border.color: C.accent

    Glow { anchors.fill: parent; radius: 14; blur: 20; color: C.alpha("black", 0.5) }

    Column {
        id: lines
        x: 14
        y: 14
        width: parent.width - 28
        spacing: 12

        Row {
            spacing: 10

            Item {
                width: 34
                height: 34
                visible: card.cards.countdown > 0

                Arc { anchors.fill: parent; color: C.alpha("white", 0.12) }
                Arc {
                    anchors.fill: parent
                    color: C.accent
                    value: card.cards.countdown / card.cards.countdownStart

                    Behavior on value {
                        id: drain
                        NumberAnimation { duration: drain.targetValue < 1 ? Perf.anim(950) : 0 }
                    }
                }
                TText { anchors.centerIn: parent; text: card.cards.countdown; weight: 800; color: "white" }
            }
            TText {
                anchors.verticalCenter: parent.verticalCenter
                text: card.heading
                size: 13
                weight: 600
                color: C.muted
            }
        }

        Row {
            spacing: 12

            NetImage {
                id: cover
                width: 64
                height: 90
                visible: url !== "" && !failed
                url: card.cards.nextCover
                pictureWidth: 160
                radius: 6
            }
            TText {
                anchors.verticalCenter: parent.verticalCenter
                width: lines.width - (cover.visible ? 76 : 0)
                text: card.cards.nextName
                weight: 600
                lines: 3
                color: "white"
            }
        }

        Row {
            spacing: 10

            TButton {
                id: playButton
                width: lines.width - stopButton.width - 10
                style: TButton.OverPicture
                primary: true
                autofocus: true
                icon: "play_arrow-fill"
                text: card.playText
                onTapped: card.play()
            }
            TButton {
                id: stopButton
                style: TButton.OverPicture
                text: card.stopText
                onTapped: card.stop()
            }
        }
    }
}
