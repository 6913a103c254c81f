import QtQuick
import Tavlo.Artwork
import Tavlo.Guide
import Tavlo.Player
import Tavlo.Ui

/// What stands where a radio station has no picture: its logo, its name, and what is on.
Item {
    id: sound

    required property PlayerSession session

    component Line: TText {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(Ui.px(620), sound.width - 80)
        horizontalAlignment: Text.AlignHCenter
        visible: text !== ""
    }

    ChannelPrograms { id: programs; channelId: sound.session.info.channelId }

    AmbientGround {}

    Column {
        anchors.centerIn: parent
        width: sound.width
        spacing: 10

        ChannelLogo {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Ui.px(200)
            height: Ui.px(124)
            name: sound.session.info.title
            cover: sound.session.info.cover
            textSize: 44
            radius: 16
        }
        Item { width: 1; height: 8 }
        Line {
            text: sound.session.info.title
            size: 28
            weight: 700
            color: C.alpha("white", 0.88)
        }
        Line {
            text: programs.title
            size: 17
            lines: 2
            color: C.alpha("white", 0.6)
        }
    }
}
