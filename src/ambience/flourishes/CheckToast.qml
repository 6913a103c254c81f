import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

Glass {
    id: toast

    property string text
    /// The width of the window.
    property real room

    horizontalPadding: 24
    verticalPadding: 18
    scale: 0.9 + 0.1 * opacity

    NumberAnimation on opacity { from: 0; to: 1; duration: Perf.anim(260); easing.type: Easing.OutCubic }

    Row {
        spacing: 14

        AnimatedCheck { anchors.verticalCenter: parent.verticalCenter; size: 34 }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, toast.room - 160)
            text: toast.text
            weight: 700
            lines: 4
        }
    }
}
