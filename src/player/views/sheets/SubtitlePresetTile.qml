import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// A ready-made look of subtitles, drawn in itself.
TFocus {
    id: tile

    required property var look
    property bool current: false

    implicitHeight: 56 + name.height
    radius: 12

    Rectangle {
        anchors.fill: parent
        radius: tile.radius
        color: tile.current ? C.over(C.alpha(C.accent, 0.16), C.card) : C.card
        border.color: tile.current ? C.alpha(C.accent, 0.55) : C.border
    }
    SubtitleText {
        y: 25 - height / 2
        width: parent.width
        text: "Aa"
        look: tile.look
        baseSize: 18
    }
    TText {
        id: name
        y: 46
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: tile.label
        size: 14
        weight: 600
        color: tile.current ? C.accent3 : C.muted
    }
}
