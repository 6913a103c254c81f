import QtQuick
import Tavlo.Ui

/// A child has seen its episodes for today.
Rectangle {
    id: card

    required property int limit

    signal leave()

    color: "#070C15"

    Column {
        anchors.centerIn: parent
        width: parent.width - 48
        spacing: 14

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "bedtime-fill"; size: 64; color: C.accent3 }
        CentredText { text: I18n.l("Dodo !", "Bedtime!"); size: 32; weight: 900 }
        CentredText {
            bottomPadding: 14
            text: I18n.l("%1 épisodes ce soir, c’est fini. Fais de beaux rêves !",
                         "%1 episodes tonight, that’s all. Sweet dreams!").arg(card.limit)
            size: 16
            color: C.alpha("white", 0.7)
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            autofocus: true
            text: I18n.l("Bonne nuit", "Good night")
            onTapped: card.leave()
        }
    }
}
