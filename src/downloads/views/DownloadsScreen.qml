import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// The downloads and recordings as a page of their own.
TitledPage {
    title: I18n.l("Téléchargements", "Downloads")
    actions: DownloadsBroom { view: downloads }

    DownloadsView {
        id: downloads

        anchors { fill: parent; leftMargin: Responsive.pageInset; rightMargin: Responsive.pageInset }
        takesFocus: true
    }
}
