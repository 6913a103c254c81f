import QtQuick
import Tavlo.Ui
import Tavlo.Ambience
import Tavlo.App

/// The one window: the stack of pages, whose lowest the gates choose, under the splash.
Window {
    id: window

    required property BootPreload warmUp

    readonly property bool showsSplash: splash.active

    title: "Tavlo"
    width: 1280
    height: 720
    minimumWidth: 360
    minimumHeight: 240
    color: C.bg

    PageHost { anchors.fill: parent }
    FlourishLayer { anchors.fill: parent }

    Loader {
        id: splash

        anchors.fill: parent
        sourceComponent: SplashReveal {
            progress: window.warmUp.progress
            onGone: Qt.callLater(() => splash.active = false)

            ShaderWarmUp { z: -1 }
        }
    }
}
