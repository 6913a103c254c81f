import QtQuick
import Tavlo.Ui

/// A button with words, for use over a picture.
TFocus {
    id: button

    property string icon
    property bool primary: false
    property real textSize: 14.5

    readonly property color _ink: highlighted ? "#10141C" : "white"

    implicitWidth: words.width + 38
    implicitHeight: Math.max(46, words.height + 16)
    radius: 12
    ownLook: true
    focusScale: 1.05

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button.highlighted ? C.accent : C.alpha("white", button.primary ? 0.14 : 0.07)
        border.color: button.highlighted ? C.accent : C.alpha("white", 0.25)
    }
    Row {
        id: words
        anchors.centerIn: parent
        spacing: 9

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: name !== ""
            name: button.icon
            size: 20
            color: button._ink
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, 320)
            text: button.label
            size: button.textSize
            weight: 700
            color: button._ink
        }
    }
}
