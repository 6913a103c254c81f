import QtQuick
import Tavlo.Ui

/// Its children in a column: in the middle while they fit, and scrolling when they don't.
Item {
    id: root

    default property alias content: column.data
    property alias columnWidth: column.width
    property alias spacing: column.spacing
    /// A picture above them. It gives way to them, or their scrolling would cut it through.
    property alias ornament: crown.data

    /// Places the focus when the column is shown.
    function begin() { FocusNav.give(root) }

    implicitWidth: column.width + 2 * scroll.leftMargin

    TScroll {
        id: scroll
        anchors.fill: parent
        leftMargin: 32
        rightMargin: 32
        // What stands beside the focused field, a title or an error, stays in sight.
        clearBefore: 80
        clearAfter: 130
        fade: contentHeight + topMargin + bottomMargin > height ? 28 : 0

        Item {
            id: middle
            width: scroll.rowWidth
            height: Math.max(whole.height, room)

            readonly property real room: scroll.height - 2 * scroll.gutter

            Column {
                id: whole
                anchors.centerIn: parent
                spacing: column.spacing

                Item {
                    id: crown
                    width: column.width
                    height: childrenRect.height
                    visible: height > 0 && height + whole.spacing + column.height <= middle.room
                }
                Column { id: column }
            }
        }
    }
}
