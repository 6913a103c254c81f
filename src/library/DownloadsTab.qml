import QtQuick
import Tavlo.Downloads
import Tavlo.Library

/// The downloads, with their broom on the line of the tabs.
LibraryTab {
    id: tab

    actions: DownloadsBroom { view: queue }

    DownloadsView {
        id: queue

        anchors { fill: parent; topMargin: 12; leftMargin: tab.inset; rightMargin: tab.inset }
    }
}
