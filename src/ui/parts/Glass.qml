import QtQuick
import Tavlo.Ui

/// A frosted panel. Its children lie inside the padding; it is as large as the first of them wishes.
Item {
    id: glass

    default property alias content: inside.data
    property real radius: 18
    property real horizontalPadding: 0
    property real verticalPadding: 0
    property color borderColor: C.ink(0.10)
    /// What lies behind the panel, to be blurred; never an item that holds the panel.
    property Item backdrop
    property real blur: 18

    readonly property bool frosted: backdrop !== null && !Perf.reduced
                                    && GraphicsInfo.api !== GraphicsInfo.Software

    implicitWidth: (inside.children[0]?.implicitWidth ?? 0) + 2 * horizontalPadding
    implicitHeight: (inside.children[0]?.implicitHeight ?? 0) + 2 * verticalPadding

    Glow {
        anchors.fill: parent
        radius: glass.radius
        blur: 18
        offsetY: 6
        color: Qt.rgba(0, 0, 0, C.isLight ? 0.10 : 0.45)
    }

    Loader {
        anchors.fill: parent
        active: glass.frosted
        sourceComponent: Frost { backdrop: glass.backdrop; blur: glass.blur; corner: glass.radius }
    }

    // Unblurred, what lies behind would disturb the text: the fill is denser then.
    Shade {
        anchors.fill: parent
        radius: glass.radius
        colors: [C.over(C.ink(0.06), C.alpha(C.surface, glass.frosted ? 0.62 : 0.92)),
                 C.alpha(C.surface, glass.frosted ? 0.72 : 0.96)]
    }

    Rectangle {
        anchors.fill: parent
        radius: glass.radius
        color: "transparent"
        border.color: glass.borderColor
    }

    Item {
        id: inside

        x: glass.horizontalPadding
        y: glass.verticalPadding
        width: glass.width - 2 * x
        height: glass.height - 2 * y
    }
}
