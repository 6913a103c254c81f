import QtQuick
import Tavlo.Library
import Tavlo.Ui

/// The page "lists".
Page {
    id: page

    AmbientGround { anchors.fill: parent }
    ListsView { anchors { fill: parent; topMargin: 32 } autofocus: true }
    ScreenTitle { x: 36; y: 28; text: I18n.l("Mes listes", "My lists"); onBack: page.goBack() }
}
