import QtQuick
import Tavlo.Artwork
import Tavlo.Live
import Tavlo.Playback
import Tavlo.Ui

/// The left end of the panel: the focused channel's video, and its logo until that comes.
Item {
    id: picture

    required property FocusedChannel channel
    required property LivePreview preview
    property real radius

    Rectangle {
        anchors.fill: parent
        radius: picture.radius
        color: "black"

        // The right corners are square.
        Rectangle { anchors { fill: parent; leftMargin: picture.radius } color: "black" }
    }

    // Clear of the round corners, which a video doesn't follow.
    Loader {
        anchors { fill: parent; topMargin: 8; bottomMargin: 8; leftMargin: 3 }
        active: picture.preview.engine !== null
        sourceComponent: PlaybackVideo {
            engine: picture.preview.engine
            visible: picture.preview.showsVideo
        }
    }

    Icon {
        anchors.centerIn: parent
        visible: !picture.channel.isSet
        name: "live_tv"
        size: 64
        color: C.alpha("white", 0.16)
    }

    Item {
        anchors.fill: parent
        visible: picture.channel.isSet && !picture.preview.showsVideo

        ChannelLogo {
            anchors.centerIn: parent
            width: 180
            height: 110
            name: picture.channel.providerName
            cover: picture.channel.cover
            textSize: 40
            radius: 14
        }
        Spinner {
            anchors { right: parent.right; bottom: parent.bottom; margins: 12 }
            visible: !picture.preview.playing && !picture.preview.failed && !Perf.comfort
            size: 18
        }
    }

    IconButton {
        anchors { right: parent.right; top: parent.top; margins: 14 }
        width: 36
        height: 36
        visible: picture.preview.playing
        icon: picture.preview.muted ? "volume_off" : "volume_up"
        filled: true
        iconSize: 20
        color: "white"
        label: picture.preview.muted ? I18n.l("Remettre le son", "Unmute")
                                     : I18n.l("Couper le son", "Mute")
        onTapped: picture.preview.muted = !picture.preview.muted

        Rectangle { anchors.fill: parent; z: -1; radius: width / 2; color: C.alpha("black", 0.55) }
    }
}
