import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// The disk and the queue, from edge to edge: a page or a tab gives it its margins and its title.
Item {
    id: view

    /// Its first row asks for the focus when it appears.
    property bool takesFocus: false
    readonly property bool hasFinished: downloads.hasFinished

    function clearFinished() { downloads.clearFinished() }

    DownloadList { id: downloads; shown: view.visible }
    Column {
        id: banners

        width: view.width
        spacing: 8

        DiskSpaceBanner { width: parent.width; downloads: downloads }
        TText {
            width: parent.width
            visible: downloads.blockedByWifi
            padding: 6
            leftPadding: 44
            text: I18n.l("En attente du Wi-Fi (téléchargements limités au Wi-Fi).",
                         "Waiting for Wi-Fi (downloads restricted to Wi-Fi).")
            size: 15
            color: C.muted

            Icon { x: 16; anchors.verticalCenter: parent.verticalCenter; name: "wifi_off"; size: 20; color: C.muted }
        }
    }
    TList {
        id: list

        anchors { fill: parent; topMargin: banners.height; leftMargin: -gutter; rightMargin: -gutter }
        bottomMargin: 64 // the shell's chip lies there
        fade: 32
        spacing: 5
        model: downloads.rows
        delegate: DownloadTile {
            required property int index
            required model

            width: list.rowWidth
            pitch: height + list.spacing
            queue: downloads
            autofocus: view.takesFocus && index === 0
        }
    }
    EmptyState {
        anchors.centerIn: list
        visible: downloads.rows.count === 0
        icon: "download"
        title: I18n.l("Aucun téléchargement", "No downloads")
        subtitle: I18n.l("Depuis une fiche film, choisis « Télécharger » pour regarder hors-ligne.",
                         "From a movie page, pick \"Download\" to watch offline.")
    }
}
