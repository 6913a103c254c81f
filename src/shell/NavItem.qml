import QtQuick
import Tavlo.Ui

/// An item of a bar. Its look tells the active section (a tint) from the focus (a white ring).
TFocus {
    id: item

    property bool active: false
    /// False: the children draw tint and ring themselves.
    property bool framed: true

    readonly property color textColor: active ? C.onTint : highlighted ? C.text : C.navIdle
    readonly property color iconColor: active || highlighted ? C.accent3 : C.muted

    ownLook: true

    Glow {
        anchors.fill: parent
        visible: item.framed && (item.active || item.highlighted)
        radius: item.radius
        blur: 14
        color: C.alpha(C.accent, item.highlighted ? 0.4 : 0.25)
    }
    Rectangle {
        anchors.fill: parent
        visible: item.framed
        radius: item.radius
        color: C.alpha(C.accent, item.active ? 0.22 : item.highlighted ? 0.12 : 0)
        border.width: item.highlighted ? 2.5 : 1
        border.color: item.highlighted ? C.focus : C.alpha(C.accent, item.active ? 0.55 : 0)

        Behavior on color { ColorAnimation { duration: Perf.anim(120) } }
    }
}
