import QtQuick
import Tavlo.Ui

/// A square button that lies on the picture of a page.
TFocus {
    id: button

    property alias icon: pictogram.name
    /// Texts may lie beneath it, which mustn't shine through.
    property bool dense: false

    implicitWidth: 42
    implicitHeight: 42
    radius: 12
    focusScale: 1.1
    ownLook: true
    tooltip: label

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: C.isLight ? C.veil(button.dense ? 0.95 : 0.7) : C.alpha("black", button.dense ? 0.85 : 0.45)
        border { width: button.highlighted ? 2 : 1; color: button.highlighted ? C.accent : C.ink(0.24) }
    }
    Icon {
        id: pictogram

        anchors.centerIn: parent
        size: 22
        color: button.highlighted ? C.accent3 : C.text
    }
}
