import QtQuick
import Tavlo.Ui

/// A line of the subtitle style sheet: pictogram and name, and its children at the right end.
Item {
    id: row

    property string icon
    property string text
    default property alias controls: end.data

    width: parent.width
    implicitHeight: Math.max(52, Ui.px(40))

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: row.icon
        size: 22
        color: C.muted
    }
    TText {
        x: 36
        width: end.x - x - 12
        anchors.verticalCenter: parent.verticalCenter
        text: row.text
        size: 17
        weight: 500
    }
    Row {
        id: end
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        spacing: 8
    }
}
