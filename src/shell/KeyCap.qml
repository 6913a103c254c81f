import QtQuick
import Tavlo.Ui

/// One key: a word, a pictogram (":name") or a colour ("#rrggbb").
Rectangle {
    id: cap

    property string key
    readonly property bool _isColour: key.startsWith("#")
    readonly property bool _isPictogram: key.startsWith(":")

    width: Math.max(Ui.px(28), word.implicitWidth + 18)
    height: Ui.px(26)
    radius: 7
    color: C.badge
    border.color: C.ink(0.14)

    TText {
        id: word
        anchors.centerIn: parent
        text: cap._isColour || cap._isPictogram ? "" : cap.key
        size: 13.5
        weight: 600
    }
    Loader {
        anchors.centerIn: parent
        active: cap._isPictogram
        sourceComponent: Icon { name: cap.key.slice(1); size: 15; color: C.text }
    }
    Rectangle {
        anchors.centerIn: parent
        width: 14
        height: 14
        radius: 7
        color: cap._isColour ? cap.key : "transparent"
    }
}
