import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// A key of the remote's pad.
TButton {
    required property PhoneRemote remote
    required property string key

    width: 72
    height: width
    radius: 16
    textSize: 26
    color: highlighted ? C.accent : "transparent"
    onTapped: remote.press(key)
}
