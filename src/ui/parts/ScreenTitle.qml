import QtQuick
import Tavlo.Ui

/// The top of a screen: a way back for the mouse and the arrows, and its name.
Row {
    id: bar

    property alias text: name.text
    property bool canGoBack: true
    /// The width that it may take.
    property real room: (parent?.width ?? 0) - x - Responsive.pageInset
    /// For a screen that may have no other tile.
    property alias autofocus: way.autofocus
    /// False where the arrows belong to something else; a remote has its own key for the way back.
    property alias focusable: way.focusable

    signal back()

    // The arrow, not the disc around it, stands on the edge.
    x: Responsive.pageInset - (canGoBack ? 12 : 0)
    y: 44
    height: Math.max(44, name.height)
    spacing: 10

    IconButton {
        id: way
        anchors.verticalCenter: parent.verticalCenter
        visible: bar.canGoBack
        icon: "arrow_back"
        label: I18n.l("Retour", "Back")
        onTapped: bar.back()
    }
    TText {
        id: name
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(implicitWidth, bar.room - x)
        size: Responsive.isPhone ? 24 : 32
        weight: 700
    }
}
