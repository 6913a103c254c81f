import QtQuick
import Tavlo.Ui

/// A titled row of cards. Give it the whole width: the cards run off both edges, and only the
/// list around it clips.
FocusRegion {
    id: strip

    property string title
    /// Small, behind the title: how many cards there are.
    property alias note: note.text
    property alias model: list.model
    property alias delegate: list.delegate
    /// Behind the last card: a "see all" tile.
    property alias footer: list.footer
    property alias spacing: list.spacing
    /// The height of the cards.
    property real rowHeight
    /// Where the title and the first picture begin.
    property real inset: 30
    /// How far a card reaches out to the left of its picture.
    property real overhang: 0
    property real titleGap: 12
    property real bottomGap: 30
    /// One ring glides from card to card.
    property bool glides: true
    property alias focusScale: glide.focusScale
    property alias radius: glide.radius
    /// Above 0, the distance from card to card: the focused one then stays second from the left.
    property real pinnedStep: 0
    readonly property alias list: list
    readonly property alias highlight: glide

    /// Puts the focus on a card, wherever the row is scrolled.
    function focusCard(index: int) {
        list.currentIndex = index
        FocusNav.give(list)
    }

    /// Shows the first cards, wherever the row was scrolled.
    function rewind() {
        list.forceLayout()
        list.positionViewAtBeginning()
        list.contentX = list.originX - list.leftMargin
        list.currentIndex = 0
    }

    implicitHeight: glide.y + rowHeight + bottomGap

    // The navigator scrolls at once; the cards are drawn where they were, and catch up.
    Keys.onPressed: event => {
        list.glides = pinnedStep > 0 && !Perf.reduced && (event.key === Qt.Key_Left || event.key === Qt.Key_Right)
    }
    NumberAnimation {
        id: catchingUp
        target: glide
        property: "lag"
        to: 0
        duration: 320
        easing.type: Easing.OutCubic
    }

    TText {
        id: heading
        x: strip.inset
        width: strip.width - 2 * x
        visible: text !== ""
        text: strip.title
        size: 19
        weight: 800
        tracking: -0.2
    }

    TText {
        id: note

        x: heading.x + heading.contentWidth + 10
        anchors.baseline: heading.baseline
        weight: 600
        color: C.muted
    }
    GlideHighlight {
        id: glide

        y: strip.title !== "" ? heading.height + strip.titleGap : 0
        width: strip.width
        height: strip.rowHeight
        view: list
        active: strip.glides

        TList {
            id: list

            property bool glides: false
            property real shownX
            readonly property real pinnedWidth: strip.pinnedStep - spacing - 2 * strip.overhang

            anchors.fill: parent
            orientation: ListView.Horizontal
            spacing: 14
            leftMargin: strip.inset - strip.overhang
            rightMargin: strip.inset
            clearBefore: strip.inset + strip.pinnedStep
            // A little of the next card shows that the row goes on.
            clearAfter: strip.pinnedStep > 0 ? Math.max(12, width - clearBefore - pinnedWidth)
                                             : strip.inset + 40
            displayMarginBeginning: glides ? strip.pinnedStep : 0
            displayMarginEnd: displayMarginBeginning
            transform: Translate { x: glide.lag }
            onActiveFocusChanged: glides = false
            onMovementStarted: glides = false
            onGlidesChanged: {
                catchingUp.complete()
                shownX = contentX
            }
            onContentXChanged: {
                if (!glides)
                    return
                catchingUp.stop()
                glide.lag = Math.max(-strip.pinnedStep, Math.min(strip.pinnedStep, glide.lag + contentX - shownX))
                shownX = contentX
                catchingUp.start()
            }
        }
    }
}
