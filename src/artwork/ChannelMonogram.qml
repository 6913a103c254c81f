import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// The initials of a channel that has no logo, on a colour of its own.
Rectangle {
    id: monogram

    property string name
    property real textSize: 14

    color: ChannelLogos.ground(name)

    TText {
        id: initials

        anchors.fill: parent
        anchors.margins: 2
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 7
        text: ChannelLogos.initials(monogram.name)
        size: monogram.textSize
        weight: 900
        tracking: 0.3
        color: "white"
    }

    Icon {
        anchors.centerIn: parent
        name: initials.text === "" ? "live_tv" : ""
        size: monogram.textSize * 1.5
        color: C.alpha("white", 0.6)
    }
}
