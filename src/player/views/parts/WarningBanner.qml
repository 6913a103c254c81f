import QtQuick
import Tavlo.Ui

/// A warning across the top of the picture. Its children stand at its right end.
Rectangle {
    id: banner

    property string icon
    property string text
    property string detail
    default property alias actions: end.data

    implicitHeight: Math.max(words.height, end.height) + 24
    radius: 14
    color: C.alpha("#10141C", 0.92)
    border.color: C.alpha("#F59E0B", 0.8)

    Icon {
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        name: banner.icon
        color: "#F59E0B"
    }
    Column {
        id: words
        x: 54
        width: end.x - x - 12
        anchors.verticalCenter: parent.verticalCenter
        spacing: 3

        TText { width: parent.width; text: banner.text; size: 14.5; weight: 500; lines: 0 }
        TText {
            width: parent.width
            visible: text !== ""
            text: banner.detail
            size: 13
            lines: 0
            color: C.muted
        }
    }
    Row {
        id: end
        x: banner.width - width - 12
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8
    }
}
