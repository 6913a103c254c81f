import QtQuick
import Tavlo.Ui

/// A colour that subtitles can have.
TFocus {
    id: swatch

    property color color
    property bool current: false

    implicitWidth: 40
    implicitHeight: 40
    radius: 20
    label: color.toString()

    Rectangle {
        anchors { fill: parent; margins: 6 }
        radius: 14
        color: swatch.color
        border.color: C.ink(0.3)
    }
    Icon {
        anchors.centerIn: parent
        visible: swatch.current
        name: "check"
        size: 18
        color: swatch.color.hslLightness > 0.5 ? "#10141C" : "white"
    }
}
