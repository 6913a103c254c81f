import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// After the last episode of a series.
Rectangle {
    id: card

    /// A `SeriesWrap`.
    required property var wrap

    signal finish()

    component Figure: Column {
        property alias value: number.text
        property alias label: caption.text

        width: Math.max(number.implicitWidth, caption.implicitWidth)

        CentredText { id: number; size: 34; weight: 800; lines: 1; elide: Text.ElideNone; color: C.accent3 }
        CentredText { id: caption; size: 14; lines: 1; elide: Text.ElideNone; color: C.muted }
    }

    color: C.alpha("black", 0.85)

    Column {
        id: blocks
        anchors.centerIn: parent
        width: Math.min(Ui.px(560), parent.width - 48)
        spacing: 20

        Entrance {
            width: blocks.width
            step: 90

            CentredText {
                text: I18n.l("SÉRIE TERMINÉE", "SERIES FINISHED")
                size: 13
                weight: 800
                tracking: 2.5
                color: C.accent3
            }
        }
        Entrance {
            width: blocks.width
            index: 1
            step: 90

            CentredText { text: card.wrap.name; size: 40; weight: 800; tracking: -0.4; lines: 2 }
        }
        Entrance {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: card.wrap.episodes > 0
            index: 2
            step: 90

            Row {
                spacing: 56
                bottomPadding: 12

                Figure {
                    value: card.wrap.episodes
                    label: I18n.plural(value, I18n.l("épisode", "episode"), I18n.l("épisodes", "episodes"))
                }
                Figure { value: Format.length(card.wrap.minutes); label: I18n.l("passées ensemble", "spent together") }
            }
        }
        Entrance {
            anchors.horizontalCenter: parent.horizontalCenter
            index: 3
            step: 90

            TButton {
                color: C.accent
                autofocus: true
                icon: "check"
                text: I18n.l("Terminer", "Finish")
                onTapped: card.finish()
            }
        }
    }

    Loader { anchors.fill: parent; active: !Perf.reduced; sourceComponent: ConfettiBurst {} }
}
