import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Takes the place of the third episode in a row that would start by itself.
Rectangle {
    id: card

    required property EndCards cards

    signal leave()

    color: C.alpha("black", 0.86)

    Column {
        anchors.centerIn: parent
        width: Math.min(Ui.px(560), parent.width - 48)
        spacing: 14

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "dark_mode-fill"; size: 44; color: C.accent3 }
        CentredText { text: I18n.l("Tu es toujours là ?", "Are you still watching?"); size: 28; weight: 800 }
        CentredText {
            text: I18n.l("Plusieurs épisodes se sont enchaînés sans que personne ne touche la télécommande.",
                         "Several episodes played in a row without anyone touching the remote.")
            color: C.alpha("white", 0.75)
        }
        Grid {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 14
            columns: card.width < Ui.px(600) ? 1 : 3
            columnSpacing: 12
            rowSpacing: 10
            horizontalItemAlignment: Grid.AlignHCenter

            TButton {
                color: C.accent
                autofocus: true
                text: I18n.l("Oui, la suite", "Yes, keep going")
                onTapped: card.cards.keepGoing()
            }
            TButton {
                visible: card.cards.canGoBackToTouch
                text: I18n.l("Je m’étais endormi", "I fell asleep")
                onTapped: card.cards.backToWhereAsleep()
            }
            TButton { text: I18n.l("Quitter", "Leave"); onTapped: card.leave() }
        }
    }
}
