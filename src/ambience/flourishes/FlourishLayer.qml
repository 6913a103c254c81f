import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// Lies over all pages, and takes neither keys nor the mouse.
FlourishStage {
    id: stage

    property string confirmation

    onConfirmed: text => {
        toast.active = false
        confirmation = text
        toast.active = true
    }

    Rectangle {
        x: stage.disc.x
        y: stage.disc.y
        width: stage.disc.width
        height: width
        radius: width / 2
        color: stage.discColor
        opacity: stage.discOpacity
        visible: opacity > 0
    }

    Loader {
        id: toast
        anchors.centerIn: parent
        active: false
        sourceComponent: CheckToast { text: stage.confirmation; room: stage.width }
    }
    Countdown {
        interval: 1500
        running: toast.active
        onElapsed: toast.active = false
    }
}
