import QtQuick
import Tavlo.Library
import Tavlo.Ui

/// The page "history".
Page {
    id: page

    AmbientGround { anchors.fill: parent }
    HistoryView { anchors { fill: parent; topMargin: 32 } autofocus: true }
    ScreenTitle { x: 36; y: 28; text: I18n.l("Historique", "History"); onBack: page.goBack() }
}
