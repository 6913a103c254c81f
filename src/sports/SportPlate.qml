import QtQuick
import Tavlo.Ui

/// A row of the sports screens: a plate that the focus tints. Give it a width.
TFocus {
    id: plate

    /// Marks it out among its neighbours.
    property bool outlined: false

    radius: 14
    implicitHeight: Ui.px(68)

    Rectangle {
        anchors.fill: parent
        radius: plate.radius
        color: plate.highlighted ? C.over(C.alpha(C.accent, 0.14), C.card) : C.alpha(C.card, 0.8)
        border.color: plate.outlined ? C.accent2 : "transparent"
    }
}
