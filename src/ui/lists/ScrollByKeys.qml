import QtQuick
import Tavlo.Ui

/// Scrolls a view by a step for Up and Down.
NumberAnimation {
    required property Flickable view
    property real step: 220

    /// False when the key is another one or the view is at that end: the key should travel on.
    function scroll(key: int): bool {
        if (key !== Qt.Key_Up && key !== Qt.Key_Down)
            return false
        const least = view.originY - view.topMargin
        const most = view.originY + view.contentHeight + view.bottomMargin - view.height
        const now = running ? to : view.contentY
        const next = Math.max(least, Math.min(most, now + (key === Qt.Key_Down ? step : -step)))
        if (Math.abs(next - now) < 1)
            return false
        FocusNav.letScroll(view)
        stop()
        to = next
        start()
        return true
    }

    target: view
    property: "contentY"
    duration: Perf.anim(180)
    easing.type: Easing.OutQuad
}
