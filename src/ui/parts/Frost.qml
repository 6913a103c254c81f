import QtQuick
import Tavlo.Ui

/// Shows the part of `backdrop` that lies behind it, blurred. It works on a small copy.
ShaderEffect {
    id: frost

    required property Item backdrop
    property real blur: 18
    property real corner: 0

    // What the shader reads.
    readonly property real radius: Math.min(corner, width / 2, height / 2)
    readonly property color ground: C.bg
    readonly property size size: Qt.size(width, height)
    readonly property size texel: Qt.size(blur / 2 / Math.max(width, 1), blur / 2 / Math.max(height, 1))
    readonly property ShaderEffectSource behind: ShaderEffectSource {
        sourceItem: frost.backdrop
        textureSize: Qt.size(Math.ceil(4 / frost.texel.width), Math.ceil(4 / frost.texel.height)) // qmllint disable type
        mipmap: true
    }

    fragmentShader: "qrc:/shaders/frost.frag.qsb"

    // No property tells that an ancestor has moved.
    Connections {
        target: frost.Window.window
        enabled: frost.visible

        function onAfterAnimating() {
            frost.behind.sourceRect = frost.mapToItem(frost.backdrop, 0, 0, frost.width, frost.height)
        }
    }
}
