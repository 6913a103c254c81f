import QtQuick
import Tavlo.Ui

/// A square button of the organiser. Its `label` is its tooltip.
TFocus {
    id: button

    property alias icon: pictogram.name

    width: 44
    height: 44
    focusScale: 1.08
    tooltip: label
    opacity: enabled ? 1 : 0.3

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button.highlighted ? C.over(C.alpha(C.accent, 0.22), C.surface) : C.card
        border.color: C.border
    }
    Icon {
        id: pictogram
        anchors.centerIn: parent
        size: 20
        color: button.highlighted ? C.accent3 : C.text
    }
}
