import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// What the viewer has asked to see in the upper corners: the stream's figures, and the time.
Item {
    id: corners

    required property Playback playback
    property bool controlsShown: false

    WallClock { id: clock }

    DarkPlate {
        x: 56
        y: corners.controlsShown ? 84 : 40
        visible: figures.text !== ""
        sidePadding: 10
        topPadding: 8
        darkness: 0.65
        radius: 8

        TText {
            id: figures
            text: Array.from(corners.playback.statsLines).join("\n")
            size: 12
            lines: 3
            wrapMode: Text.NoWrap
            elide: Text.ElideNone
            leading: 1.4
            color: "white"
        }
    }

    DarkPlate {
        x: parent.width - width - 56
        y: 40
        visible: clock.text !== "" && !corners.controlsShown
        darkness: 0.45

        Digits { text: clock.text; weight: 700; color: "white" }
    }
}
