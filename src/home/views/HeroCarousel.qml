import QtQuick
import Tavlo.Backdrop
import Tavlo.Home
import Tavlo.Ui

/// Large slides, one at a time. It turns by itself while it is seen and no slide has the focus.
FocusRegion {
    id: carousel

    required property TileRow slides
    property real inset

    function _turnTo(index: int, duration: int) {
        turn.stop()
        pager.currentIndex = index
        turn.to = pager.originX + index * (pager.width + pager.spacing)
        turn.duration = Perf.anim(duration)
        turn.start()
    }

    implicitHeight: dots.y + (pager.count > 1 ? dots.height : 0) + 16

    UiActivity { id: activity; onActiveChanged: if (active) Ambient.clear() }
    Countdown {
        interval: 7000
        repeat: true
        running: activity.active && !Perf.reduced && pager.count > 1 && !pager.activeFocus
                 && FocusNav.holds(Pages.top, carousel)
        onElapsed: carousel._turnTo((pager.currentIndex + 1) % pager.count, 650)
    }
    NumberAnimation { id: turn; target: pager; property: "contentX"; easing.type: Easing.InOutCubic }

    TList {
        id: pager

        x: carousel.inset
        width: Math.max(0, carousel.width - 2 * x)
        height: carousel.Window.height >= 760 ? 250 : 220
        orientation: ListView.Horizontal
        gutter: 0
        clearBefore: 0
        clearAfter: 0
        spacing: carousel.inset + 10
        // The neighbours slide in over the margins.
        displayMarginBeginning: carousel.inset
        displayMarginEnd: carousel.inset
        snapMode: ListView.SnapOneItem
        model: carousel.slides?.tiles ?? null
        onActiveFocusChanged: if (activeFocus) turn.complete()
        onMovementEnded: currentIndex = Math.max(0, indexAt(contentX + width / 2, 1))

        delegate: FeaturedMediaCard {
            required property int index

            width: pager.width
            height: pager.height
            onTapped: carousel.slides.choose(index)
        }
    }

    Row {
        id: dots

        anchors.horizontalCenter: parent.horizontalCenter
        y: pager.height + 4
        visible: pager.count > 1

        Repeater {
            model: pager.model

            TFocus {
                id: dot

                required property int index
                required property string title
                readonly property bool isCurrent: index === pager.currentIndex

                width: 36
                height: 32
                radius: 8
                focusScale: 1.06
                label: title
                Accessible.selected: isCurrent
                onTapped: carousel._turnTo(index, 260)

                Rectangle {
                    anchors.centerIn: parent
                    width: dot.isCurrent ? 22 : 7
                    height: 7
                    radius: 4
                    color: dot.highlighted ? C.focus : dot.isCurrent ? C.accent : C.muted
                }
            }
        }
    }
}
