import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The title card that stands in for the picture while a film or an episode opens.
Rectangle {
    id: curtain

    required property PlayerSession session
    /// The words stay at least this far from the bottom.
    property real lift: 0

    color: "black"

    NetImage {
        anchors.fill: parent
        url: curtain.session.info.cover
        pictureWidth: 200
        blur: 10
    }
    NetImage {
        anchors.fill: parent
        url: curtain.session.info.backdrop
        pictureWidth: Perf.reduced ? 640 : 1280
    }
    Shade {
        anchors.fill: parent
        from: Qt.point(0, 1)
        to: Qt.point(1, 0)
        colors: [C.alpha("black", 0.95), C.alpha("black", 0.6), C.alpha("black", 0.2)]
    }

    Column {
        x: 60
        y: parent.height - height - Math.max(56, curtain.lift)
        width: parent.width - 120
        spacing: 10

        NetImage {
            id: logo
            width: 380
            height: 110
            visible: ready
            url: curtain.session.info.logo
            whole: true
            alignment: Qt.point(0, 1)
        }
        TText {
            width: parent.width
            visible: !logo.ready
            text: curtain.session.info.name
            size: 38
            weight: 800
            leading: 1.05
            lines: 2
            color: "white"
        }
        TText {
            visible: text !== ""
            text: curtain.session.info.episodeLabel
            size: 16
            weight: 700
            color: "white"
        }
        TText {
            visible: text !== ""
            text: curtain.session.playback.waitReason
            size: 14
            color: C.alpha("white", 0.75)
        }
        Item {
            width: 220
            height: 11

            WaitBar {
                anchors.bottom: parent.bottom
                width: parent.width
                value: curtain.session.playback.bufferProgress
            }
        }
    }
}
