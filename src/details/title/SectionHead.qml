import QtQuick
import Tavlo.Ui

/// A heading, with a line to the end of the row. Its children stand between the two.
Item {
    property alias text: heading.text
    default property alias marks: row.data

    implicitHeight: 26 + heading.height + 12

    Row {
        id: row

        y: 26
        spacing: 10

        TText { id: heading; size: 17; weight: 700 }
    }
    Rectangle {
        anchors { left: row.right; right: parent.right; leftMargin: 12; verticalCenter: row.verticalCenter }
        height: 1
        color: C.border
    }
}
