import QtQuick
import Tavlo.Ui
import Tavlo.Update

/// The page "windows_update": offers a newer version, fetches and installs it.
Page {
    id: page

    property alias info: offer.info
    /// The `UpdateGate`, when the page stands in the program's place.
    property var gate: null

    readonly property bool _downloads: offer.phase === UpdateOffer.Downloading
    readonly property bool _installs: offer.phase === UpdateOffer.Installing

    function leave() {
        if (offer.leaveText === "") return
        offer.cancelDownload()
        if (gate) gate.putOff()
        else close()
    }

    closesOnBack: false
    onBack: leave()

    component Line: CentredText {
        visible: text !== ""
        size: 17
        color: C.muted
        lines: 3
    }

    UpdateOffer { id: offer; wasAskedFor: !page.gate }

    AmbientGround {}

    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.max(24, page.height / 2 - 220)
        width: Math.min(560, page.width - 48)
        spacing: 14

        TavloLogo { anchors.horizontalCenter: parent.horizontalCenter; size: 96 }
        Line {
            topPadding: 10
            text: I18n.l("Mise à jour disponible", "Update available")
            size: 34
            weight: 700
            color: C.text
        }
        Line { bottomPadding: 18; text: "Tavlo " + offer.version }

        WaitBar {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(380, parent.width)
            height: 6
            visible: page._downloads
            color: C.ink(0.14)
            value: offer.progress
        }
        Line { text: page._downloads ? offer.progressText : "" }
        Line { text: page._downloads ? offer.attemptText : ""; size: 15 }
        Spinner { anchors.horizontalCenter: parent.horizontalCenter; visible: page._installs }
        Line {
            visible: page._installs
            text: I18n.l("Installation… Tavlo va redémarrer.", "Installing… Tavlo will restart.")
        }
        Line {
            visible: offer.phase === UpdateOffer.Failed
            text: I18n.l("Mise à jour impossible. Vérifie ta connexion et réessaie.",
                         "Update failed. Check your connection and try again.")
            color: C.danger
        }

        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: page._downloads
            text: I18n.l("Annuler le téléchargement", "Cancel download")
            autofocus: true
            onTapped: offer.cancelDownload()
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !page._downloads && !page._installs
            icon: "download"
            text: offer.phase === UpdateOffer.Failed ? I18n.l("Réessayer", "Retry")
                                                     : I18n.l("Mettre à jour", "Update")
            color: C.accent
            autofocus: true
            onTapped: offer.start()
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: text !== "" && !page._downloads
            text: offer.leaveText
            onTapped: page.leave()
        }
    }
}
