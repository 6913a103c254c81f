import QtQuick
import Tavlo.Ui

/// What a member says. A lone emoji is large, and in colour: the usual fallback font lacks some.
TText {
    id: said

    property real mostWidth: 226
    property real loneSize: 24

    readonly property bool isLone: text.length <= 3
    readonly property string emojiFamily: Qt.platform.os === "windows" ? "Segoe UI Emoji"
                                                                       : "Noto Color Emoji"

    width: Math.min(Math.ceil(unwrapped.implicitWidth), mostWidth)
    size: isLone ? loneSize : 13.5
    font.family: isLone && text.charCodeAt(0) > 0x2000 ? emojiFamily : Ui.family

    TText {
        id: unwrapped
        visible: false
        text: said.text
        size: said.size
        weight: said.weight
        font.family: said.font.family
    }
}
