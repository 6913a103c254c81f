import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// Draws a rank behind its child, a poster. The numeral hangs out to the left by `overhang`.
Item {
    id: ranked

    /// 1 for the first; 0 for no numeral.
    property int rank
    readonly property real overhang: rank === 0 ? 0 : rank < 10 ? 52 : 86

    Loader {
        x: -ranked.overhang
        y: ranked.height - height
        active: ranked.rank > 0

        sourceComponent: RankNumeral {
            id: numeral

            property real away

            rank: ranked.rank
            color: C.alpha(C.accent, 0.75)
            opacity: 1 - away
            transform: Translate { x: 36 * numeral.away }

            NumberAnimation on away {
                from: 1
                to: 0
                duration: Perf.anim(500 + 60 * ranked.rank)
                easing.type: Easing.OutCubic
            }
        }
    }
}
