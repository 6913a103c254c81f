import QtQuick
import Tavlo.Ui

/// Darkens the edges of what lies below it.
Shade {
    from: Qt.point(0.5, 0.5)
    reach: 1.15
    colors: ["transparent", "transparent", Qt.rgba(0, 0, 0, 0.22)]
    stops: [0, 0.62, 1]
}
