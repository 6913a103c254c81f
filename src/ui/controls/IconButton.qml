import QtQuick
import Tavlo.Ui

/// A round button that is only a pictogram. Give it a `label`: it is its tooltip too.
TFocus {
    id: button

    property alias icon: pictogram.name
    property alias filled: pictogram.filled
    property alias iconSize: pictogram.size
    property color color: highlighted ? C.text : C.muted

    implicitWidth: 44
    implicitHeight: 44
    radius: height / 2
    ownLook: true
    tooltip: label

    Rectangle {
        anchors.fill: parent
        visible: button.highlighted
        radius: button.radius
        color: C.alpha(C.accent, 0.16)
        border.width: 2.5
        border.color: C.accent
    }
    Icon {
        id: pictogram
        anchors.centerIn: parent
        size: 22
        color: button.color
    }
}
