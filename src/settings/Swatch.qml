import QtQuick
import Tavlo.Ui

/// A round patch of colour. The one in use has a mark; the focus is a ring around it.
TFocus {
    id: swatch

    required property var colors
    property bool chosen: false
    property string icon: chosen ? "check" : ""

    width: 54
    height: 54
    radius: height / 2
    ownLook: true
    ownFrame: true

    Rectangle {
        anchors.centerIn: parent
        visible: swatch.highlighted
        width: 52
        height: 52
        radius: 26
        color: "transparent"
        border.width: Ui.strongFocus ? 4 : 3
        border.color: Ui.focusColor
    }
    Shade {
        anchors.centerIn: parent
        width: 38
        height: 38
        radius: 19
        colors: swatch.colors
        from: Qt.point(0.1, 0.1)
        to: Qt.point(0.9, 0.9)
    }
    Icon { anchors.centerIn: parent; visible: name !== ""; name: swatch.icon; size: 24; color: "white" }
}
