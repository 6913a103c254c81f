import QtQuick
import Tavlo.Ui

/// A long text in a box of bounded height. Left alone and in sight for 7 s, it scrolls slowly to
/// its end, as a reader would. Up and Down scroll it, and travel on at its ends.
FocusTile {
    id: box

    property alias text: words.text
    property alias size: words.size
    property alias color: words.color
    property alias leading: words.leading
    /// 0: as high as the text, or as the height that it is given.
    property int maxLines: 0
    /// It may scroll by itself.
    property bool active: true

    readonly property real offset: view.contentY
    readonly property real maximum: Math.max(0, words.height - height)
    readonly property bool reading: _mayRead && _waited

    readonly property bool _mayRead: active && sight.seen && activity.active && !pointer.active
                                     && !PlatformHints.reducedMotion && !view.moving && !wheel.running
                                     && maximum - offset > 0.5
    property bool _waited: false

    function _interrupt() {
        _waited = false
        wait.restart()
    }

    function _scroll(key: int): bool {
        _interrupt()
        return scroller.scroll(key)
    }

    inert: true
    implicitHeight: maxLines > 0 && words.lineCount > maxLines
                    ? words.height / words.lineCount * maxLines : words.height

    on_MayReadChanged: _waited = false
    onTextChanged: {
        _interrupt()
        scroller.stop()
        view.contentY = 0
    }
    onReadingChanged: {
        glide.stop()
        if (reading && !Perf.reduced) {
            glide.duration = Math.round((maximum - offset) / 14 * 1000)
            glide.start()
        }
    }
    Keys.onUpPressed: event => event.accepted = _scroll(event.key)
    Keys.onDownPressed: event => event.accepted = _scroll(event.key)

    Sight { id: sight; anchors.fill: parent }
    UiActivity { id: activity }
    ScrollByKeys { id: scroller; view: view; step: 110 }
    Countdown { id: wait; interval: 7000; running: box._mayRead; onElapsed: box._waited = true }
    NumberAnimation { id: glide; target: view; property: "contentY"; to: box.maximum }
    Countdown {
        interval: 50
        repeat: true
        running: box.reading && Perf.reduced
        onElapsed: view.contentY = Math.min(view.contentY + 0.7, box.maximum)
    }

    Flickable {
        id: view
        anchors.fill: parent
        contentHeight: words.height
        interactive: box.maximum > 0
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        PointHandler { id: pointer }
        WheelSteps { id: wheel; view: view }
        TText {
            id: words
            width: Math.max(1, box.width - 12)
            lines: 0
            color: C.body
        }
    }

    ScrollThumb {
        view: view
        width: box.activeFocus ? 4 : 3
        visible: scrolls || box.activeFocus
        color: !box.activeFocus ? C.ink(0.3) : Ui.strongFocus ? Ui.focusColor : C.accent
    }
}
