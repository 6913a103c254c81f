import QtQuick
import Tavlo.Ui

/// A synopsis that scrolls by itself; OK shows all of it. Its text begins `padding` inside it.
TFocus {
    id: block

    property string text
    property int maxLines: 5
    property bool compact: false
    property bool autoScroll: true
    readonly property real padding: compact ? 4 : 10

    readonly property color _linkColor: C.isLight ? C.accent3 : C.accent

    label: I18n.l("Synopsis", "Synopsis")
    radius: 8
    implicitHeight: words.implicitHeight + 6 + more.height + 2 * padding
    onTapped: Pages.show("synopsis", { story: text })

    Rectangle {
        anchors.fill: parent
        visible: block.highlighted
        radius: block.radius
        color: C.card
    }
    AutoScrollingText {
        id: words

        x: block.padding
        y: block.padding
        width: block.width - 2 * x
        height: more.y - 6 - y
        enabled: false // keys and clicks are the block's
        text: block.text
        maxLines: block.maxLines
        active: block.autoScroll
        size: block.compact ? 13 : 16
        leading: 1.5
        color: C.text
    }
    Row {
        id: more

        x: block.padding
        y: block.height - block.padding - height

        TText {
            anchors.verticalCenter: parent.verticalCenter
            text: I18n.l("Lire la suite", "Read more")
            size: 13
            weight: 700
            color: block._linkColor
        }
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "chevron_right"; size: 18; color: block._linkColor }
    }
}
