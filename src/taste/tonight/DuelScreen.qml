import QtQuick
import Tavlo.Taste
import Tavlo.Ui

/// The page "duel". Its arrow answers the winner's id; BACK answers nothing.
Page {
    id: page

    property alias picks: duel.picks
    readonly property real _cardHeight: Math.min(page.height - Ui.px(192), 780, (page.width - 110) * 0.75)

    Duel { id: duel }
    TitleGround { shown: duel.holder }
    Item {
        x: page.width / 2
        width: page.width / 2
        height: page.height
        visible: !duel.isDecided

        TitleGround { shown: duel.contender }
    }
    // Hides the seam between the two.
    Shade {
        anchors.fill: parent
        visible: !duel.isDecided
        from: Qt.point(0.15, 0.5)
        to: Qt.point(0.85, 0.5)
        colors: ["transparent", C.alpha(C.bg, 0.7), C.bg, C.alpha(C.bg, 0.7), "transparent"]
        stops: [0, 0.35, 0.5, 0.65, 1]
    }
    ScreenTitle {
        x: 38
        y: 20
        text: duel.isDecided ? I18n.l("Ton film du soir", "Your pick")
                             : I18n.l("Ce soir, on regarde quoi ?", "What to watch tonight?")
        onBack: duel.isDecided ? page.close(duel.holder.item.id) : page.close()
    }

    Column {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: 28
        visible: !duel.isDecided
        spacing: 15

        Row {
            anchors.horizontalCenter: parent.horizontalCenter

            TText { text: I18n.l("Duel %1/%2", "Duel %1/%2").arg(duel.round).arg(duel.rounds); size: 18; weight: 700; color: C.accent3 }
            TText { text: " · " + I18n.l("Lequel te tente le plus ?", "Which one do you fancy?"); size: 18; weight: 600 }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: page.width < 760 ? 6 : 18

            DuelCard { width: height / 1.5; height: page._cardHeight; shown: duel.holder; autofocus: true; onTapped: duel.choose(true) }
            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                width: 64
                height: 64
                radius: 32
                color: C.surface
                border.color: C.ink(0.25)

                TText { anchors.centerIn: parent; text: "VS"; size: 22; weight: 900 }
            }
            DuelCard { width: height / 1.5; height: page._cardHeight; shown: duel.contender; onTapped: duel.choose(false) }
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: I18n.l("Je ne sais pas — pile ou face", "Can't decide — flip a coin")
            icon: "toll"
            onTapped: duel.flipCoin()
        }
    }

    TitleShowcase {
        anchors.centerIn: parent
        visible: duel.isDecided
        room: page.width
        shown: duel.holder
        wordsWidth: Ui.px(600)
        heading: I18n.l("Ce soir, tu regardes", "Tonight, you're watching")

        TButton { text: I18n.l("Ouvrir la fiche", "Open details"); color: C.accent; autofocus: true; onTapped: duel.openWinner() }
        TButton { text: I18n.l("Rejouer le duel", "Replay the duel"); icon: "replay"; onTapped: duel.restart() }
    }
}
