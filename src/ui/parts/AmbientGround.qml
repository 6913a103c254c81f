import QtQuick
import Tavlo.Ui

/// Three faint pools of light, for a screen that has no artwork of its own.
Item {
    anchors.fill: parent
    visible: !Perf.comfort

    component Pool: Shade {
        property color light

        anchors.fill: parent
        colors: [light, C.alpha(light, light.a * 0.35), "transparent"]
    }

    Pool { from: Qt.point(0.28, 0.45); reach: 0.62; light: C.alpha(C.accent, 0.09) }
    Pool { from: Qt.point(0.56, 0.28); reach: 0.55; light: C.alpha("#7C3AED", 0.08) }
    Pool { from: Qt.point(0.74, 0.66); reach: 0.55; light: C.alpha(C.accent2, 0.07) }
}
