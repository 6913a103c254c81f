import QtQuick
import Tavlo.Ui

/// A screen of the help: its title, and below it one column that the arrows scroll.
Page {
    id: page

    property alias title: heading.text
    /// Without any tile in the column, the arrows only scroll.
    property bool onlyText: false
    /// Stands at the right of the title.
    property alias action: corner.data
    default property alias content: column.data

    data: [
        AmbientGround {},
        ScreenTitle { id: heading; onBack: page.goBack() },
        Row {
            id: corner
            x: 64 + column.width - width
            anchors.verticalCenter: heading.verticalCenter
        },
        DpadScroll {
            anchors { fill: parent; leftMargin: 52; topMargin: heading.y + heading.height + 12 }
            autofocus: page.onlyText
            label: page.title
            step: 220

            Column {
                id: column
                width: Math.min(960, page.width - 128)
                bottomPadding: 32
                spacing: 14
            }
        }
    ]
}
