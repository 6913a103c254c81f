import QtQuick
import Tavlo.Ui

/// A small button of the subtitle style sheet, with a pictogram or a word.
TFocus {
    id: button

    property alias icon: pictogram.name
    property alias text: word.text

    implicitWidth: 40
    implicitHeight: 40

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button.highlighted ? C.alpha(C.accent, 0.16) : C.ink(0.08)
    }
    Icon { id: pictogram; anchors.centerIn: parent; size: 20 }
    TText { id: word; anchors.centerIn: parent; weight: 600 }
}
