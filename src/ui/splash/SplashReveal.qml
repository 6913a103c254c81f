import QtQuick
import Tavlo.Ui

/// Covers the program while it starts, then parts like a curtain. Lay it over the whole window.
Item {
    id: splash

    /// How far the warm-up is, from 0 to 1.
    property real progress: 0

    property real intro
    property real parted: 0
    property real shownProgress: Math.max(0, Math.min(progress, 1))

    /// Nothing of it is seen any more.
    signal gone()

    function leave() {
        visible = false
        gone()
    }

    Behavior on shownProgress { NumberAnimation { duration: 320; easing.type: Easing.OutQuad } }
    NumberAnimation on intro { to: 1; duration: Perf.anim(800) }

    Component.onCompleted: if (!timing.plays) leave()

    SplashTiming {
        id: timing

        // Where the first frame comes late, its time would be over before it has been seen.
        ready: splash.progress >= 1 && splash.intro === 1
        onOverChanged: Motion.rich ? reveal.start() : splash.leave()
    }

    NumberAnimation {
        id: reveal

        target: splash
        property: "parted"
        to: 1
        duration: 520
        easing.type: Easing.InOutCubic
        onFinished: splash.leave()
    }

    // One piece until it parts, so that no seam shows.
    Item {
        x: -width * splash.parted
        width: timing.over ? splash.width / 2 : splash.width
        height: splash.height
        clip: timing.over

        SplashScene {
            width: splash.width
            height: splash.height
            intro: splash.intro
            progress: splash.shownProgress
        }
    }

    Item {
        x: width * (1 + splash.parted)
        width: splash.width / 2
        height: splash.height
        visible: timing.over
        clip: true

        SplashScene {
            x: -parent.width
            width: splash.width
            height: splash.height
            intro: splash.intro
            progress: splash.shownProgress
        }
    }

    MouseArea {
        anchors.fill: parent
        enabled: !timing.over
        acceptedButtons: Qt.AllButtons
        onClicked: timing.finish()
    }
}
