import QtQuick
import Tavlo.Ui

/// A square button of the organiser. Its `label` is its tooltip.
TFocus {
    id: button

    property alias icon: pictogram.name
    property bool possible: true

    width: 44
    height: 44
    focusScale: 1.08
    tooltip: label
    // It keeps the focus at the end of the list, or one press too many would hit its neighbour.
    enabled: possible || Pages.top?.focusedTile === button
    inert: !possible
    opacity: possible ? 1 : activeFocus ? 0.6 : 0.3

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
