import QtQuick
import Tavlo.Player

/// The mouse over the picture: it wakes the controls, leaves with them, and its wheel zaps.
MouseArea {
    required property PlayerSession session
    property bool showsCursor: true

    property point _restsAt: Qt.point(-1, -1)

    hoverEnabled: true
    cursorShape: showsCursor ? Qt.ArrowCursor : Qt.BlankCursor

    onClicked: session.controls.wake()
    onWheel: wheel => session.zapping.turnWheel(wheel.angleDelta.y || wheel.angleDelta.x)
    // A pointer that rests is reported again whenever something moves under it.
    onPositionChanged: mouse => {
        const at = mapToGlobal(mouse.x, mouse.y)
        if (Math.abs(at.x - _restsAt.x) + Math.abs(at.y - _restsAt.y) < 4)
            return
        if (_restsAt.x !== -1)
            session.controls.wake()
        _restsAt = at
    }
}
