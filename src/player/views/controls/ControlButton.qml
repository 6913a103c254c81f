import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// A button of the controls: pressing it keeps them in sight.
IconButton {
    required property PlayerSession session

    y: (58 - height) / 2
    style: IconButton.OverPicture
    onTapped: session.controls.wake()
}
