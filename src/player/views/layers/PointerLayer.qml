import QtQuick
import Tavlo.Player

/// The mouse over the picture: it wakes the controls, leaves with them, and its wheel zaps.
MouseArea {
    id: layer

    required property PlayerSession session
    property bool showsCursor: true

    property point _restsAt: Qt.point(-1, -1)

    // A resting pointer gets another cursor only from an item that had none: a control that leaves
    // from under it would keep its own.
    cursorShape: showsCursor ? undefined : Qt.BlankCursor

    onClicked: session.controls.wake()
    onWheel: wheel => session.zapping.turnWheel(wheel.angleDelta.y || wheel.angleDelta.x)

    // Of the whole page: whoever aims at a control is as awake as whoever points at the film. Only
    // the strip of channels would close before one gets there.
    HoverHandler {
        parent: layer.parent
        enabled: !layer.session.zapping.miniGuideOpen

        // A pointer that rests is reported again whenever something moves under it.
        onPointChanged: {
            if (!hovered)
                return
            const at = layer.mapToGlobal(point.position)
            if (Math.abs(at.x - layer._restsAt.x) + Math.abs(at.y - layer._restsAt.y) < 4)
                return
            if (layer._restsAt.x !== -1)
                layer.session.controls.wake()
            layer._restsAt = at
        }
    }
}
