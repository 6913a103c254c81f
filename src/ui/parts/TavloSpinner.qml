import QtQuick
import Tavlo.Ui

/// The breathing logo in a turning ring: a title opens.
Spinner {
    size: 72
    thickness: 2.5
    color: C.alpha(C.accent, 0.9)

    Sway { id: breath; duration: 1400 }

    TavloLogo {
        anchors.centerIn: parent
        size: parent.width * 0.52
        scale: 1 - 0.14 * breath.value
    }
}
