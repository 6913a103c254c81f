import QtQuick
import Tavlo.Ui

/// A small button at the end of a channel's row: a pictogram, or a pill with its label.
TFocus {
    id: button

    property alias icon: pictogram.name
    property bool showsLabel: false
    property bool lit: false

    anchors.verticalCenter: parent.verticalCenter
    width: showsLabel ? caption.x + caption.width + 18 : height
    height: 44
    radius: height / 2
    focusScale: 1.1

    Rectangle {
        anchors.fill: parent
        visible: button.showsLabel || button.highlighted
        radius: button.radius
        color: button.highlighted ? C.over(C.alpha(C.accent, 0.16), C.surface) : "transparent"
        border.color: C.ink(0.14)
    }
    Icon {
        id: pictogram
        x: button.showsLabel ? 16 : (button.width - width) / 2
        anchors.verticalCenter: parent.verticalCenter
        size: button.showsLabel ? 20 : 24
        color: button.lit ? C.accent : button.highlighted ? C.text : C.muted
    }
    TText {
        id: caption
        x: 44
        anchors.verticalCenter: parent.verticalCenter
        text: button.showsLabel ? button.label : ""
        size: 16
        weight: 600
        color: pictogram.color
    }
}
