import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// A poster with its title, facts and synopsis beside it. The children stand under the synopsis.
Grid {
    id: showcase

    /// A `ShownTitle`.
    required property var shown
    /// The width that it may take.
    required property real room
    property string heading
    property real posterHeight: 360
    property real wordsWidth: Ui.px(760)
    property int plotLines: 5
    property string noPlot
    default property alias actions: below.data
    readonly property bool _stacked: room < 640

    columns: _stacked ? 1 : 2
    spacing: _stacked ? 16 : 48
    verticalItemAlignment: Grid.AlignVCenter
    horizontalItemAlignment: Grid.AlignHCenter

    children: [
        Item {
            id: poster
            width: height / 1.5
            height: showcase.posterHeight * (showcase._stacked ? 0.5 : 1)

            Glow { anchors.fill: parent; radius: 14; blur: 40; offsetY: 16; color: C.alpha("black", 0.45) }
            AutoPoster { anchors.fill: parent; item: showcase.shown.item; pictureWidth: 320; radius: 14 }
        },
        Column {
            id: words
            width: Math.min(showcase.wordsWidth, showcase.room - (showcase._stacked ? 32 : poster.width + 144))
            spacing: 12

            TText { text: showcase.heading; size: 16; weight: 700; tracking: 0.4; color: C.accent3 }
            TText {
                width: words.width
                text: showcase.shown.title
                size: showcase._stacked ? 24 : 40
                weight: 800
                leading: 1.08
                tracking: -0.5
                lines: showcase._stacked ? 1 : 2
            }
            TText { visible: text !== ""; text: showcase.shown.facts; size: 16; weight: 600; color: C.muted }
            Item {
                width: words.width
                // Steady, so that the buttons stay where they are when a synopsis comes.
                height: Math.max(plot.height, Ui.px(17) * 1.45 * 3)

                Spinner { visible: showcase.shown.awaitsPlot; size: 20 }
                TText {
                    id: plot
                    x: showcase.shown.awaitsPlot ? 30 : 0
                    width: Math.min(words.width, Ui.px(660)) - x
                    text: showcase.shown.awaitsPlot ? I18n.l("Résumé…", "Synopsis…")
                                                    : showcase.shown.plot || showcase.noPlot
                    size: 17
                    leading: 1.45
                    lines: showcase._stacked ? 3 : showcase.plotLines
                    color: showcase.shown.plot ? C.body : C.muted
                }
            }
            Flow { id: below; width: words.width; topPadding: 10; spacing: 10 }
        }
    ]
}
