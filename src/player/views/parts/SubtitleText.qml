import QtQuick
import Tavlo.Ui

/// Subtitle text in a SubtitleLook, centred in its width: over the picture, and as its own preview.
Item {
    id: subtitle

    property string text
    required property var look
    property real baseSize: 32

    readonly property bool _heavy: look.weight >= 600

    visible: text !== ""
    height: words.height

    Rectangle {
        anchors.centerIn: parent
        width: words.contentWidth + words.font.pixelSize * 0.7
        height: words.height + 4
        visible: subtitle.look.boxed
        radius: 6
        color: C.alpha("black", 0.62)
    }

    // A soft shadow without a blur pass: faint copies of the words, on a ring around them.
    Repeater {
        model: subtitle.look.boxed ? 0 : 8

        Text {
            required property int index
            readonly property real reach: font.pixelSize * (index % 2 ? 0.07 : 0.045)

            x: reach * Math.cos(index * Math.PI / 4)
            y: reach * Math.sin(index * Math.PI / 4) + (subtitle._heavy ? 0.75 : 0)
            width: words.width
            text: words.text
            textFormat: Text.PlainText
            wrapMode: words.wrapMode
            horizontalAlignment: Text.AlignHCenter
            lineHeight: words.lineHeight
            font: words.font
            color: C.alpha("black", subtitle._heavy ? 0.4 : 0.22)
        }
    }

    TText {
        id: words
        width: subtitle.width
        horizontalAlignment: Text.AlignHCenter
        text: subtitle.text
        size: subtitle.baseSize * subtitle.look.scale / Ui.textScale
        weight: subtitle.look.weight
        lines: 0
        leading: 1.3
        color: subtitle.look.color
    }
}
