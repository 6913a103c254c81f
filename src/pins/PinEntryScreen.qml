import QtQuick
import Tavlo.Ui
import Tavlo.Pins

/// The page "pin_entry": answers the PIN once it is right.
Page {
    id: page

    property alias question: pad.question

    AmbientGround {}

    ScreenTitle { focusable: false; onBack: page.close() }
    PinPad {
        id: pad
        anchors.centerIn: parent
        onAccepted: pin => page.close(pin)
    }
}
