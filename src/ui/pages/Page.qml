import QtQuick
import Tavlo.Ui

/// The root of every page. As it is, an opaque screen; see also DialogPage and SheetPage.
PageBase {
    id: page

    /// The ground of a screen; the veil behind a dialog or a sheet.
    property color color: kind === Page.Screen ? C.bg : "transparent"
    /// The height of what stands at the lower edge and may not lie behind a toast.
    property real roomBelowToast: 0

    readonly property bool _zooms: kind === Page.Screen && transition === Page.ZoomPoster
    readonly property real _away: kind === Page.Screen ? 1 - presence : 0

    opacity: 1 - _away
    scale: _zooms ? 1 + 0.1 * _away : 1 - 0.015 * _away
    transform: Translate { y: page._zooms ? 0 : 0.03 * page.height * page._away }

    // A Gaussian blur of strength 7 at first; it is left out as soon as nobody could see it.
    layer.enabled: _zooms && 7 * _away >= 0.3 && !Perf.reduced
                   && GraphicsInfo.api !== GraphicsInfo.Software
    layer.samplerName: "behind"
    layer.smooth: true
    layer.effect: ShaderEffect {
        readonly property color ground: page.color
        readonly property real radius: 0
        readonly property size size: Qt.size(width, height)
        readonly property size texel: Qt.size(3.5 * page._away / width, 3.5 * page._away / height)

        fragmentShader: "qrc:/shaders/frost.frag.qsb"
    }

    Rectangle {
        anchors.fill: parent
        z: -100
        visible: page.color.a > 0
        color: page.color
        opacity: page.kind === Page.Screen ? 1 : page.presence
    }
}
