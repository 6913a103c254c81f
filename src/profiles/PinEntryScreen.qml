import QtQuick
import Tavlo.Ui
import Tavlo.Profiles

/// The page "pin_entry": answers the PIN once it is right.
Page {
    id: page

    property alias question: pad.question

    AmbientGround {}

    IconButton {
        x: 24
        y: 24
        focusable: false // for the mouse: a remote has its own key
        icon: "arrow_back"
        label: I18n.l("Retour", "Back")
        onTapped: page.close()
    }

    PinPad {
        id: pad
        anchors.centerIn: parent
        onAccepted: pin => page.close(pin)
    }
}
