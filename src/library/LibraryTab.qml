import QtQuick
import Tavlo.Ui

/// What the library's tabs have in common. The first line is shared: the tabs, or a page's title,
/// stand at its left, the `actions` at its right. The children lie below.
Item {
    id: tab

    property real inset: 48
    /// There is no room for the actions beside the tabs: they get the second line. Down passes them
    /// over on its way to the children, and Up reaches them from there.
    readonly property bool stacked: width < Ui.px(1000)
    property alias actions: buttons.data
    default property alias content: body.data

    /// True when the tab has used BACK.
    property var goBack: () => false

    Row {
        id: buttons

        parent: tab.stacked ? below : tab
        anchors { right: parent.right; rightMargin: tab.inset }
        y: tab.stacked ? Ui.px(48) : 0
        height: Ui.px(40)
        spacing: 8
    }
    FocusRegion {
        id: below

        anchors.fill: parent
        entry: tab.stacked ? body : null

        Item { id: body; anchors { fill: parent; topMargin: buttons.y + buttons.height + 4 } }
    }
}
