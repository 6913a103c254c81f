import QtQuick
import Tavlo.Ui

/// The standard button: a text, a pictogram, or both. With `color` it is the one that stands out.
TFocus {
    id: button

    property string text
    property string icon
    property color color: "transparent"
    property real textSize: 16
    property real horizontalPadding: 18
    property real verticalPadding: 12
    /// Shows a spinner in place of the pictogram, and can't be pressed meanwhile.
    property bool busy: false

    readonly property bool _tinted: color.a > 0
    readonly property color labelColor: {
        if (!_tinted)
            return highlighted && !C.isLight ? "white" : C.text
        if (highlighted)
            return C.onTint
        return C.mix(color, C.isLight ? "black" : "white", 0.28)
    }

    label: text
    ownLook: true
    inert: busy
    implicitWidth: row.width + 2 * horizontalPadding
    implicitHeight: Math.round(Ui.px(textSize) * 1.3) + 2 * verticalPadding
    opacity: enabled && (!inert || busy) ? 1 : highlighted ? 0.75 : 0.45

    Loader {
        anchors.fill: parent
        active: button._tinted && button.highlighted
        sourceComponent: Glow { radius: button.radius; blur: 16; color: C.alpha(button.color, 0.35) }
    }

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button._tinted ? C.alpha(button.color, button.highlighted ? 0.24 : 0.12)
             : button.highlighted ? C.ink(C.isLight ? 0.08 : 0.16) : C.card
        border.width: button.highlighted ? 2 : 1
        border.color: PlatformHints.highContrast ? C.focus
                    : button._tinted ? C.alpha(button.color, button.highlighted ? 1 : 0.55)
                    : button.highlighted ? C.alpha(C.focus, 0.65) : C.border

        Behavior on color { ColorAnimation { duration: Perf.anim(120) } }
        Behavior on border.color { ColorAnimation { duration: Perf.anim(120) } }
    }

    Row {
        id: row
        anchors.centerIn: parent
        spacing: 8

        Loader {
            anchors.verticalCenter: parent.verticalCenter
            active: button.busy || button.icon !== ""
            visible: active
            sourceComponent: button.busy ? spinner : pictogram
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            visible: text !== ""
            text: button.text
            size: button.textSize
            weight: 700
            color: button.labelColor
        }
    }

    Component {
        id: pictogram
        Icon { name: button.icon; size: Ui.px(button.textSize + 4); color: button.labelColor }
    }
    Component {
        id: spinner
        Spinner { size: Ui.px(button.textSize + 2); color: button.labelColor }
    }
}
