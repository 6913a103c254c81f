import QtQuick
import Tavlo.Ui

/// What lies on a highlighted TFocus: ring, breathing glow, shadow, sheen and tooltip.
Item {
    id: ring

    required property var target

    readonly property bool _stock: !target.ownLook
    readonly property bool _lively: _stock && !Perf.reduced && target.activeFocus
    readonly property bool _glides: target.activeFocus && !!FocusNav.around(target, "glideHighlight")
    property real _breath

    NumberAnimation on opacity {
        from: 0
        to: 1
        duration: Perf.anim(120)
        easing.type: Easing.OutQuad
    }
    UiActivity { id: activity }
    SequentialAnimation on _breath {
        running: ring._lively && activity.active && !UserIdle.idle
        loops: Animation.Infinite
        NumberAnimation { to: 1; duration: 900; easing.type: Easing.InOutSine }
        NumberAnimation { to: 0; duration: 900; easing.type: Easing.InOutSine }
    }
    // Not a ScriptAction: that one warns when its turn comes while the ring is being destroyed.
    on_BreathChanged: if (_breath === 0) Qt.callLater(UserIdle.check)

    Glow {
        anchors.fill: parent
        visible: ring._stock && !Perf.reduced
        radius: ring.target.radius
        blur: 26
        offsetY: 12
        color: C.alpha("black", C.isLight ? 0.16 : 0.55)
    }
    Glow {
        anchors.fill: parent
        visible: ring._stock && !Perf.reduced
        radius: ring.target.radius
        blur: 16 + 8 * ring._breath
        color: C.alpha(ring.target.glowColor, (0.35 + 0.25 * ring._breath) * (C.isLight ? 0.65 : 1))
    }

    ShaderEffect {
        property real sweep
        readonly property size box: Qt.size(width, height)
        readonly property real corner: ring.target.radius

        anchors.fill: parent
        visible: ring._lively && sweep < 1
        fragmentShader: "qrc:/shaders/sheen.frag.qsb"
        NumberAnimation on sweep { running: ring._lively; from: 0; to: 1; duration: 450 }
    }

    Rectangle {
        anchors.fill: parent
        visible: Ui.strongFocus ? !ring.target.ownFrame : (ring._stock && !ring._glides)
        radius: ring.target.radius
        color: "transparent"
        border.width: Ui.strongFocus ? 4 : 3
        border.color: Ui.strongFocus ? Ui.focusColor : C.accent
    }

    Loader {
        active: ring.target.tooltip !== ""
        sourceComponent: Tooltip { target: ring.target; text: ring.target.tooltip }
    }
}
