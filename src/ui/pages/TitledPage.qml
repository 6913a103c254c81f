import QtQuick
import Tavlo.Ui

/// A screen with a name: on its first line the way back, the title and, at the right, the `actions`.
/// Its children lie below, from edge to edge; what they show begins at `Responsive.pageInset`.
Page {
    id: page

    property alias title: heading.text
    /// For a page that may have no other tile.
    property alias backTakesFocus: heading.autofocus
    property alias actions: corner.data
    /// The actions end where the rest does.
    property real contentWidth: width - 2 * Responsive.pageInset
    default property alias content: body.data

    AmbientGround {}
    ScreenTitle {
        id: heading
        room: corner.x - x - (corner.width > 0 ? 24 : 0)
        onBack: page.goBack()
    }
    Row {
        id: corner
        x: Responsive.pageInset + page.contentWidth - width
        anchors.verticalCenter: heading.verticalCenter
        spacing: 8
    }
    Item {
        id: body
        anchors { fill: parent; topMargin: heading.y + heading.height + 12 }
    }
}
