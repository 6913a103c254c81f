import QtQuick
import Tavlo.Library
import Tavlo.Ui

/// The page "history": the library's tab, with a title in the place of the tabs.
Page {
    id: page

    AmbientGround {}
    HistoryView {
        anchors { fill: parent; topMargin: heading.y + 2 }
        inset: Responsive.pageInset
        autofocus: true
    }
    ScreenTitle { id: heading; text: I18n.l("Historique", "History"); onBack: page.goBack() }
}
