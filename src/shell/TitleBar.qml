import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// The name of the section above it, in the classic layout and on a phone.
Rectangle {
    id: root

    required property NavBar bar
    property bool phone: false

    implicitHeight: 52
    color: C.surface

    TText {
        x: root.phone ? 16 : 24
        width: end.x - x - 12
        anchors.verticalCenter: parent.verticalCenter
        text: root.bar.title
        size: root.phone ? 17 : 20
        weight: 800
        tracking: 1
    }

    Row {
        id: end
        x: root.width - width - (root.phone ? 16 : 24)
        height: parent.height
        spacing: 8

        NavClock {
            anchors.verticalCenter: parent.verticalCenter
            text: root.bar.clock
            size: root.phone ? 14 : 16
        }
        Item { width: 1; height: 1 }
        TavloLogo {
            anchors.verticalCenter: parent.verticalCenter
            visible: !root.phone
            size: 24
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            visible: !root.phone
            text: "TAVLO"
            size: 13.5
            weight: 900
            tracking: 3
            color: C.alpha(C.text, 0.85)
        }
        NavAvatar {
            anchors.verticalCenter: parent.verticalCenter
            visible: root.phone
            bar: root.bar
            size: 26
            radius: 8
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, 100)
            visible: root.phone
            text: root.bar.profile.name
            size: 12
            weight: 700
            color: C.accent2
        }
    }

    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: C.border
    }
}
