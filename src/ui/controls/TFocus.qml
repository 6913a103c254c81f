import QtQuick
import Tavlo.Ui

/// The tile that everything pressable is made of. Its children are its content; when it is
/// highlighted it grows by `focusScale` and, unless it has its `ownLook`, gets ring and glow.
FocusTile {
    id: tile

    property real radius: 10
    property real focusScale: 1
    /// The children show the focus themselves, from `highlighted`.
    property bool ownLook: false
    /// Of an own look whose frame goes round a picture in the tile: it shows the strong one too, in
    /// `Ui.focusColor`. Round the whole tile that would cut through the texts beside the picture.
    property bool ownFrame: false
    property color glowColor: C.accent
    /// A floating text after the mouse has rested on the tile.
    property string tooltip

    property real _grown: highlighted ? focusScale : 1
    property real _pushed: pressed && !Perf.reduced ? 0.94 : 1

    // A wide row gives way by as many pixels as a button does, or its text would jump.
    scale: _grown * (1 - (1 - _pushed) * Math.min(1, 240 / Math.max(width, 1)))
    z: _grown > 1 ? 2 : 0
    Accessible.role: Accessible.Button
    Accessible.name: label

    Behavior on _grown {
        enabled: !Perf.reduced
        NumberAnimation { duration: 120; easing.type: Easing.OutQuad }
    }
    Behavior on _pushed {
        id: push
        NumberAnimation {
            duration: push.targetValue < 1 ? 70 : 220
            easing.type: push.targetValue < 1 ? Easing.OutQuad : Easing.OutBack
        }
    }

    // Thousands of tiles wait and one is highlighted: only that one pays for its decoration.
    Loader {
        anchors.fill: parent
        z: 100
        active: tile.highlighted && (!tile.ownLook || (Ui.strongFocus && !tile.ownFrame)
                                     || tile.tooltip !== "")
        sourceComponent: FocusRing { target: tile }
    }
}
