import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// One side of a duel: the poster, and over its lower part what there is to know.
TFocus {
    id: card

    /// A `ShownTitle`.
    required property var shown
    readonly property bool _narrow: width < 260
    readonly property color _ground: "#08080C"

    label: shown.title
    radius: 18

    AutoPoster { anchors.fill: parent; item: card.shown.item; pictureWidth: 480; radius: card.radius }
    // Solid behind the words, or the title that is printed on the poster would shine through.
    Shade {
        readonly property real solidFrom: words.y / Math.max(1, card.height)

        anchors.fill: parent
        radius: card.radius
        colors: ["transparent", C.alpha(card._ground, 0.94), card._ground]
        stops: [Math.max(0, solidFrom - 0.26), Math.max(0, solidFrom - 0.05), solidFrom]
    }
    Rectangle { anchors.fill: parent; radius: card.radius; color: "transparent"; border.color: C.alpha("white", 0.12) }
    Column {
        id: words
        x: card._narrow ? 12 : 22
        y: card.height - height - x
        width: card.width - 2 * x
        spacing: 6

        TText { width: words.width; text: card.shown.title; size: card._narrow ? 17 : 26; weight: 800; leading: 1.1; lines: 2; color: "white" }
        TText { width: words.width; visible: text !== ""; text: card.shown.facts; size: 14.5; weight: 600; color: C.alpha("white", 0.7) }
        Row {
            spacing: 8
            bottomPadding: 8

            Spinner { visible: card.shown.awaitsPlot; size: 16 }
            TText {
                width: words.width - (card.shown.awaitsPlot ? 24 : 0)
                text: card.shown.awaitsPlot ? I18n.l("Résumé…", "Synopsis…")
                                            : card.shown.plot || I18n.l("Pas de résumé disponible.", "No synopsis available.")
                size: card._narrow ? 12 : 15
                leading: 1.4
                lines: Math.max(2, Math.min(card._narrow ? 8 : 12, Math.floor((card.height - 240) / Ui.px(28))))
                color: C.alpha("white", 0.86)
            }
        }
        Rectangle {
            width: words.width
            height: Ui.px(40)
            radius: 10
            color: card.highlighted ? C.accent : C.alpha("white", 0.11)

            TText {
                anchors.centerIn: parent
                text: I18n.l("Celui-ci", "This one")
                size: 16
                weight: 700
                color: card.highlighted ? card._ground : "white"
            }
        }
    }
}
