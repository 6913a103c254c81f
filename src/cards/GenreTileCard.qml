import QtQuick
import Tavlo.Ui

/// A genre: its name (`label`), and three of its posters, which sway while it has the focus.
TFocus {
    id: card

    property var covers: []

    property real _phase
    readonly property real _sway: Perf.reduced ? 0 : 1 - Math.abs(1 - _phase)

    width: 280
    height: 158
    radius: 14
    focusScale: 1.04

    UiActivity { id: activity }
    NumberAnimation on _phase {
        running: !Perf.reduced
        paused: running && !(card.activeFocus && activity.active && !UserIdle.idle)
        loops: Animation.Infinite
        from: 0
        to: 2
        duration: 36000
    }

    Shade {
        property real glow: card.highlighted ? 0.42 : 0.28

        anchors.fill: parent
        radius: card.radius
        colors: [C.over(C.alpha(C.accent, glow), C.card), C.card]
        from: Qt.point(0, 0)
        to: Qt.point(1, 1)
        Behavior on glow { NumberAnimation { duration: Motion.guide(140) } }
    }

    Repeater {
        model: card.covers

        NetImage {
            required property int index
            required property string modelData

            x: card.width - width - 18 - 48 * (card.covers.length - 1 - index)
               - 10 * Math.sin(Math.PI * (index / 3 + card._sway))
            y: 18 + 6 * index
            width: 78
            height: 117
            rotation: Perf.reduced ? 0 : (index - 1) * 0.12 * 180 / Math.PI
            url: modelData
            pictureWidth: 120
            radius: 7
            fallback: Rectangle { radius: 7; color: C.card }
        }
    }

    Shade {
        anchors.fill: parent
        radius: card.radius
        colors: [C.isLight ? C.bg2 : "#E6000000", "transparent"]
        stops: [0.35, 0.8]
        from: Qt.point(0, 0.5)
        to: Qt.point(1, 0.5)
    }
    Rectangle { anchors.fill: parent; radius: card.radius; color: "transparent"; border.color: C.ink(0.1) }

    TText {
        anchors { left: parent.left; bottom: parent.bottom; leftMargin: 18; bottomMargin: 14 }
        width: card.width - 18 - 120
        height: Ui.px(52)
        verticalAlignment: Text.AlignBottom
        wrapMode: Text.WordWrap
        fontSizeMode: Text.Fit // a long word gets smaller, not broken
        minimumPixelSize: 12
        text: card.label
        size: 24
        weight: 800
        leading: 1.05
        lines: 2
        color: C.isLight ? C.text : "white"
    }
}
