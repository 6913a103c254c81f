import QtQuick
import Tavlo.Ui

/// Reminds of a title that has long waited in a list.
Rectangle {
    id: card

    required property string title

    signal viewed()
    signal putAside()

    readonly property bool _stacked: Responsive.isPhone

    /// The card is about to go: the focus moves on to what lies below it.
    function _leave() {
        if (view.activeFocus || later.activeFocus)
            FocusNav.move(card, Qt.Key_Down)
    }

    height: 32 + (_stacked ? sentence.height + 12 + buttons.height : Math.max(sentence.height, buttons.height))
    radius: 16
    color: C.card
    border.color: C.border

    Icon {
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        visible: !card._stacked
        name: "bookmark_check"
        size: 30
        color: C.accent3
    }
    TText {
        id: sentence
        x: card._stacked ? 16 : 60
        y: card._stacked ? 16 : (card.height - height) / 2
        width: (card._stacked ? card.width - 16 : buttons.x - 12) - x
        text: card.title
        size: 15.5
        weight: 600
        lines: 3
    }
    Row {
        id: buttons

        x: card._stacked ? 16 : card.width - width - 16
        y: card._stacked ? card.height - height - 16 : (card.height - height) / 2
        spacing: 8

        TButton {
            id: view
            text: I18n.l("Voir", "View")
            color: C.accent
            onTapped: {
                card._leave()
                card.viewed()
            }
        }
        TButton {
            id: later
            text: I18n.l("Plus tard", "Later")
            onTapped: {
                card._leave()
                card.putAside()
            }
        }
    }
}
