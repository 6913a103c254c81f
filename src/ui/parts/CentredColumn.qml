import QtQuick
import Tavlo.Ui

/// Its children in a column: in the middle while they fit, and scrolling when they don't.
Item {
    id: root

    default property alias content: column.data
    property alias columnWidth: column.width
    property alias spacing: column.spacing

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
            width: scroll.rowWidth
            height: Math.max(column.height, scroll.height - 2 * scroll.gutter)

            Column {
                id: column
                anchors.centerIn: parent
            }
        }
    }
}
