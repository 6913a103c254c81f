import QtQuick
import Tavlo.Ui

/// A dark rounded box that keeps its one child readable over any picture.
Rectangle {
    id: plate

    property real sidePadding: 12
    property real topPadding: 6
    property real darkness: 0.6
    default property alias content: inside.data

    implicitWidth: (inside.children[0]?.width ?? 0) + 2 * sidePadding
    implicitHeight: (inside.children[0]?.height ?? 0) + 2 * topPadding
    radius: height / 2
    color: C.alpha("black", darkness)

    Item { id: inside; x: plate.sidePadding; y: plate.topPadding }
}
