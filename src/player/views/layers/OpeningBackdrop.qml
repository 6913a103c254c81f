import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The blurred cover, out of which the first picture of a film fades in.
Loader {
    id: backdrop

    required property PlayerSession session

    opacity: session.playback.pictureStarted ? 0 : 1
    active: opacity > 0 && session.info.hasCurtain && session.info.cover !== "" && !Perf.reduced

    Behavior on opacity {
        id: fade
        NumberAnimation { duration: fade.targetValue === 0 ? 700 : 0 }
    }

    sourceComponent: Rectangle {
        color: "black"

        NetImage {
            anchors.fill: parent
            url: backdrop.session.info.cover
            pictureWidth: 480
            blur: 6
            opacity: 0.65
        }
    }
}
