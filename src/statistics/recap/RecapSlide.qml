import QtQuick
import Tavlo.Ui

/// One slide of the recap: its children in a centred column, over its own tint.
Item {
    id: slide

    property color tint
    default property alias content: column.data

    width: ListView.view?.width ?? 0
    height: ListView.view?.height ?? 0
    enabled: ListView.isCurrentItem

    children: [
        Shade { anchors.fill: parent; from: Qt.point(0, 0); to: Qt.point(1, 1); colors: [slide.tint, "transparent"] },
        Grid {
            id: column
            x: (slide.width - width) / 2
            y: (slide.height - 80 - height) / 2
            scale: Math.min(Math.max(1, slide.height / 800), (slide.width - 60) / Math.max(1, width))
            columns: 1
            spacing: 18
            horizontalItemAlignment: Grid.AlignHCenter
        }
    ]
}
