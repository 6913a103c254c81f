import QtQuick
import Tavlo.Library
import Tavlo.Ui

/// The page "lists": the library's tab, with a title in the place of the tabs.
Page {
    id: page

    AmbientGround {}
    ListsView {
        anchors { fill: parent; topMargin: heading.y + 2 }
        inset: Responsive.pageInset
        autofocus: true
    }
    ScreenTitle { id: heading; text: I18n.l("Mes listes", "My lists"); onBack: page.goBack() }
}
