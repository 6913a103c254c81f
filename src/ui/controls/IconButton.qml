import QtQuick
import Tavlo.Ui

/// A button that is only a pictogram. Give it a `label`: it is its tooltip too.
TFocus {
    id: button

    enum Style {
        Standard,
        Square,     // one of a set of tools
        InRow,      // at the end of a list's row
        OverPicture // light on dark in either mode; the focus is a white disc
    }

    property int style: IconButton.Standard
    property alias icon: pictogram.name
    property alias filled: pictogram.filled
    property alias iconSize: pictogram.size
    property color color: _paint.ink
    /// What the button switches is on.
    property bool lit: false
    /// Over a picture: the large one.
    property bool primary: false
    /// In a row: a pill with its label.
    property bool showsLabel: false
    /// False at the end of what it steps through. It then keeps the focus that it has, or one press
    /// too many would hit its neighbour.
    property bool possible: true

    readonly property var _sizes: {
        switch (style) {
        case IconButton.Square: return { side: 44, icon: 20, grown: 1.08 }
        case IconButton.InRow: return { side: 44, icon: showsLabel ? 20 : 24, grown: 1.1 }
        case IconButton.OverPicture: return { side: primary ? 58 : 46, icon: primary ? 30 : 22, grown: 1.1 }
        default: return { side: 44, icon: 22, grown: 1 }
        }
    }
    readonly property var _paint: {
        const on = highlighted
        const ink = lit ? C.accent : on ? C.text : C.muted
        switch (style) {
        case IconButton.Square:
            return { ink: on ? C.accent3 : C.text, plate: true, lineWidth: 1, line: C.border,
                     fill: on ? C.over(C.alpha(C.accent, 0.22), C.surface) : C.card }
        case IconButton.InRow:
            return { ink, plate: on || showsLabel, lineWidth: 1, line: C.ink(0.14),
                     fill: on ? C.over(C.alpha(C.accent, 0.16), C.surface) : "transparent" }
        case IconButton.OverPicture:
            return { ink: on ? (lit ? Qt.darker(C.accent, 1.4) : "#10141C")
                             : (lit ? C.accent : C.alpha("white", 0.92)),
                     plate: true, lineWidth: 1.5,
                     line: on ? "white" : lit ? C.accent : C.alpha("white", 0.22),
                     fill: on ? "white" : C.alpha("white", primary ? 0.2 : 0.09) }
        default:
            return { ink, plate: on, lineWidth: 2.5, line: C.accent, fill: C.alpha(C.accent, 0.16) }
        }
    }

    implicitWidth: showsLabel ? caption.x + caption.width + 18 : _sizes.side
    implicitHeight: _sizes.side
    radius: style === IconButton.Square ? 10 : height / 2
    focusScale: _sizes.grown
    ownLook: style === IconButton.Standard || style === IconButton.OverPicture
    tooltip: style === IconButton.Standard || style === IconButton.Square ? label : ""
    enabled: possible || Pages.top?.focusedTile === button
    inert: !possible
    opacity: possible ? 1 : activeFocus ? 0.6 : 0.3

    Loader {
        anchors.fill: parent
        active: button.highlighted && button.style === IconButton.OverPicture
        sourceComponent: Glow { radius: button.radius; color: C.alpha("black", 0.35) }
    }
    Rectangle {
        anchors.fill: parent
        visible: button._paint.plate
        radius: button.radius
        color: button._paint.fill
        border.width: button._paint.lineWidth
        border.color: button._paint.line
    }
    Icon {
        id: pictogram
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: button.showsLabel ? 26 - button.width / 2 : 0
        size: button._sizes.icon
        color: button.color
    }
    Loader {
        id: caption
        x: 44
        anchors.verticalCenter: parent.verticalCenter
        active: button.showsLabel
        sourceComponent: TText { text: button.label; size: 16; weight: 600; color: button.color }
    }
}
