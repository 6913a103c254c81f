import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// A key of the remote's pad. Without a text it shows a pictogram, by itself a triangle, turned.
TButton {
    id: pad

    required property PhoneRemote remote
    required property string key
    property string symbol: "play_arrow-fill"
    property real turn: 0

    width: 72
    height: width
    radius: 16
    textSize: 26
    color: highlighted ? C.accent : "transparent"
    onTapped: remote.press(key)

    Icon {
        anchors.centerIn: parent
        visible: pad.text === ""
        name: pad.symbol
        size: 38
        rotation: pad.turn
        color: pad.labelColor
    }
}
