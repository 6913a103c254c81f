import QtQuick
import Tavlo.Ui

/// The line that marks the present. It fills a row or a block, and passes behind its label.
Item {
    id: line

    /// From the left edge.
    property int at
    property Item label
    property real labelWidth

    readonly property bool _meetsLabels: label.visible && at > label.x - 4
                                         && at < label.x + labelWidth + 4

    anchors.fill: parent

    Repeater {
        model: line.at >= 0 && line.at <= line.width ? 2 : 0

        Rectangle {
            required property int index

            x: line.at - 1
            y: index * (line.height - height)
            width: 2
            height: line._meetsLabels ? line.label.y - 2 : line.height / 2
            color: C.accent
        }
    }
}
