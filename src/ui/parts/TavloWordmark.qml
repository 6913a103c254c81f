import QtQuick
import Tavlo.Ui

/// The logo mark with the program's name.
Row {
    property alias logoSize: logo.size
    property alias textSize: name.size

    spacing: 10

    TavloLogo {
        id: logo

        anchors.verticalCenter: parent.verticalCenter
        size: 28
    }

    TText {
        id: name

        anchors.verticalCenter: parent.verticalCenter
        text: "TAVLO"
        size: 18
        weight: 900
        tracking: 3
        color: C.accent
    }
}
