import QtQuick
import Tavlo.Ui

/// Draws each of the program's own shapes once, behind the splash, so that compiling its shader
/// doesn't stall a later frame.
Item {
    width: 120
    height: 120
    opacity: 0.01

    Shade { anchors { fill: parent; margins: 10 } radius: 14; colors: ["#29C5E8", "#0B1220"] }
    Glow { anchors { fill: parent; margins: 10 } radius: 14; blur: 24; color: "#66000000" }
    Arc { anchors { fill: parent; margins: 20 } color: "white" }
}
