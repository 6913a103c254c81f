import QtQuick
import Tavlo.Ui

/// The button with words, and maybe a pictogram. With `color` it is the one that stands out.
TFocus {
    id: button

    enum Style {
        Standard,
        Neutral,     // without colour, and the brightest thing there when focused: the first run
        OverPicture, // light on dark in either mode
        Small        // beside a value that it changes
    }

    property int style: TButton.Standard
    property string text
    property string icon
    /// Of the standard style.
    property color color: "transparent"
    /// What `color` is to the standard style, this is to the neutral one and that over a picture.
    property bool primary: false
    property real textSize: _sizes.text
    property real horizontalPadding: _sizes.sides
    property real verticalPadding: _sizes.ends
    /// Shows a spinner in place of the pictogram, and can't be pressed meanwhile.
    property bool busy: false

    readonly property color labelColor: _paint.ink

    readonly property bool _standard: style === TButton.Standard
    readonly property bool _overPicture: style === TButton.OverPicture
    readonly property var _sizes: {
        switch (style) {
        case TButton.Neutral: return { text: 15, weight: 800, sides: 24, ends: 14, radius: 12, least: 0 }
        case TButton.OverPicture: return { text: 14.5, weight: 700, sides: 19, ends: 8, radius: 12, least: 46 }
        case TButton.Small: return { text: 15, weight: 600, sides: 0, ends: 0, radius: 10, least: 40 }
        default: return { text: 16, weight: 700, sides: 18, ends: 12, radius: 10, least: 0 }
        }
    }
    readonly property var _paint: {
        const on = highlighted
        const lineWidth = on ? 2 : 1
        if (style === TButton.Neutral)
            return { ink: C.text, lineWidth, glow: C.ink(0.14),
                     fill: C.ink(on ? (primary ? 0.24 : 0.16) : (primary ? 0.1 : 0)),
                     line: C.ink(on ? 1 : primary ? 0.55 : 0.32) }
        if (_overPicture)
            return { ink: on ? "#10141C" : "white", lineWidth: 1,
                     fill: on ? C.accent : C.alpha("white", primary ? 0.14 : 0.07),
                     line: on ? C.accent : C.alpha("white", 0.25) }
        if (style === TButton.Small)
            return { ink: C.text, lineWidth: 0, line: "transparent",
                     fill: on ? C.alpha(C.accent, 0.16) : C.ink(0.08) }
        if (color.a > 0)
            return { ink: on ? C.onTint : C.mix(color, C.isLight ? "black" : "white", 0.28), lineWidth,
                     glow: C.alpha(color, 0.35),
                     // Opaque, for it may lie on artwork.
                     fill: C.over(C.alpha(color, on ? 0.24 : 0.12), C.card),
                     line: C.alpha(color, on ? 1 : 0.55) }
        return { ink: on && !C.isLight ? "white" : C.text, lineWidth,
                 fill: on ? C.ink(C.isLight ? 0.08 : 0.16) : C.card,
                 line: on ? C.alpha(C.focus, 0.65) : C.border }
    }

    label: text
    radius: _sizes.radius
    ownLook: style !== TButton.Small
    inert: busy
    implicitWidth: Math.max(_sizes.least, row.width + 2 * horizontalPadding)
    implicitHeight: Math.max(_sizes.least, 2 * verticalPadding
                             + (_standard ? Math.round(Ui.px(textSize) * 1.3) : row.height))
    // A wide neutral one grows by as many pixels as a narrow one.
    focusScale: _overPicture ? 1.05 : style === TButton.Neutral ? 1 + Math.min(0.03, 12 / width) : 1
    opacity: !_standard || (enabled && (!inert || busy)) ? 1 : highlighted ? 0.75 : 0.45

    Loader {
        anchors.fill: parent
        active: button.highlighted && !!button._paint.glow
        sourceComponent: Glow { radius: button.radius; blur: 16; color: button._paint.glow ?? "transparent" }
    }

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: button._paint.fill
        border.width: button._paint.lineWidth
        border.color: button._standard && PlatformHints.highContrast ? C.focus : button._paint.line

        // Over a picture the words turn dark at once, so the ground must turn with them.
        Behavior on color {
            enabled: !button._overPicture
            ColorAnimation { duration: Perf.anim(120) }
        }
        Behavior on border.color { ColorAnimation { duration: Perf.anim(120) } }
    }

    Row {
        id: row
        anchors.centerIn: parent
        spacing: button._overPicture ? 9 : 8

        Loader {
            anchors.verticalCenter: parent.verticalCenter
            active: button.busy || button.icon !== ""
            visible: active
            sourceComponent: button.busy ? spinner : pictogram
        }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: button._overPicture ? Math.min(implicitWidth, 320) : implicitWidth
            visible: text !== ""
            text: button.text
            size: button.textSize
            weight: button._sizes.weight
            color: button.labelColor
        }
    }

    Component {
        id: pictogram
        Icon {
            name: button.icon
            size: button._standard ? Ui.px(button.textSize + 4) : 20
            color: button.labelColor
        }
    }
    Component {
        id: spinner
        Spinner { size: Ui.px(button.textSize + 2); color: button.labelColor }
    }
}
