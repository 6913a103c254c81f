import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// How full the disk is. It takes no room while that isn't known.
Rectangle {
    id: card

    required property DownloadList downloads

    readonly property bool low: downloads.spaceLow

    visible: downloads.spaceText !== ""
    height: lines.height + 24
    radius: 14
    color: C.card
    border.color: low ? C.warning : C.border

    Column {
        id: lines

        x: 16
        y: 12
        width: card.width - 32
        spacing: 8

        TText {
            width: parent.width
            leftPadding: 28
            text: card.downloads.spaceText
            size: 15
            weight: 700

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: card.low ? "warning" : "storage"
                size: 20
                color: card.low ? C.warning : C.muted
            }
        }
        ProgressBar { width: parent.width; height: 7; value: card.downloads.spaceUsed; fill: card.low ? C.warning : C.accent }
        TText {
            width: parent.width
            visible: card.low
            text: I18n.l("Espace faible — libère de la place avant d'installer un épisode.",
                         "Low space — free some up before installing an episode.")
            size: 14
            color: C.warning
        }
    }
}
