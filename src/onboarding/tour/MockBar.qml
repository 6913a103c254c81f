import QtQuick
import Tavlo.Ui

/// Stands for a line of text in the tour's drawings.
Rectangle {
    property real strength: 0.2

    height: 6
    radius: 3
    color: C.alpha("white", strength)
}
