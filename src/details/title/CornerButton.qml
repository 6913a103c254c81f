import QtQuick
import Tavlo.Ui

/// A square button that lies on the picture of a page.
TFocus {
    id: button

    property alias icon: pictogram.name

    implicitWidth: 42
    implicitHeight: 42
    radius: 12
    focusScale: 1.1
    ownLook: true
    tooltip: label

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: C.isLight ? C.veil(0.7) : C.alpha("black", 0.45)
        border { width: button.highlighted ? 2 : 1; color: button.highlighted ? C.accent : C.ink(0.24) }
    }
    Icon {
        id: pictogram

        anchors.centerIn: parent
        size: 22
        color: button.highlighted ? C.accent3 : C.text
    }
}
