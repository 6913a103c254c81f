import QtQuick
import Tavlo.Ui

/// A small label on a poster.
Item {
    id: badge

    property alias text: label.text
    property color color: C.accent
    /// Filled with the colour, in place of dark glass with a coloured edge.
    property bool solid: false

    implicitWidth: label.implicitWidth + 14
    implicitHeight: label.implicitHeight + 5

    Glow {
        anchors.fill: parent
        radius: 7
        blur: badge.solid ? 8 : 5
        offsetY: badge.solid ? 0 : 1
        color: badge.solid ? C.alpha(badge.color, 0.45) : Qt.rgba(0, 0, 0, 0.38)
    }

    Shade {
        anchors.fill: parent
        radius: 7
        colors: badge.solid ? [C.alpha(badge.color, 0.94)]
                            : [C.over(C.alpha(badge.color, 0.34), Qt.rgba(0, 0, 0, 0.6)),
                               Qt.rgba(0, 0, 0, 0.62)]
    }

    Rectangle {
        anchors.fill: parent
        visible: !badge.solid
        radius: 7
        color: "transparent"
        border.color: C.alpha(badge.color, 0.75)
    }

    TText {
        id: label

        anchors.centerIn: parent
        size: 10
        weight: 800
        tracking: 0.5
        color: badge.solid ? "white" : C.mix(badge.color, "white", 0.5)
    }
}
