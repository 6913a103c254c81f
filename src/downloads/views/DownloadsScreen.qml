import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// The downloads and recordings as a page of their own.
Page {
    id: page

    ScreenTitle {
        id: heading

        text: I18n.l("Téléchargements", "Downloads")
        onBack: page.goBack()
    }
    DownloadsBroom {
        anchors { right: downloads.right; verticalCenter: heading.verticalCenter }
        view: downloads
    }
    DownloadsView {
        id: downloads

        anchors { fill: parent; topMargin: heading.y + heading.height + 16 }
        anchors { leftMargin: page.width < 700 ? 16 : 56; rightMargin: anchors.leftMargin }
        takesFocus: true
    }
}
