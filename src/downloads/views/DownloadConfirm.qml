import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// The page "download_confirm": what a file weighs and what it leaves free. Answers true for yes.
DialogPage {
    id: page

    property string name
    property string url

    component Figure: TText {
        id: figure

        property string value
        property color ink: C.text

        visible: value !== ""
        size: 16
        color: C.muted

        TText { anchors.right: parent.right; text: figure.value; size: 16; weight: 700; color: figure.ink }
    }

    title: I18n.l("Télécharger ?", "Download?")
    cardWidth: 436
    buttons: [
        TButton { text: I18n.l("Annuler", "Cancel"); onTapped: page.close(false) },
        TButton { text: I18n.l("Télécharger", "Download"); color: C.accent; autofocus: true; onTapped: page.close(true) }
    ]
    Component.onCompleted: estimate.url = url

    DownloadEstimate { id: estimate }
    TText { width: page.innerWidth; text: page.name; size: 17; weight: 700; lines: 2 }
    Item {
        width: page.innerWidth
        height: Ui.px(80)
        visible: estimate.loading

        Spinner { anchors.centerIn: parent }
    }
    Column {
        visible: !estimate.loading
        spacing: 10

        Figure { width: page.innerWidth; text: I18n.l("Poids du fichier", "File size"); value: estimate.size }
        Figure { width: page.innerWidth; text: I18n.l("Espace libre", "Free space"); value: estimate.free }
        Figure {
            width: page.innerWidth
            text: I18n.l("Après installation", "After install")
            value: estimate.after
            ink: estimate.almostFull ? C.danger : C.accent
        }
        TText {
            visible: estimate.almostFull
            text: I18n.l("Espace disque presque plein.", "Storage is almost full.")
            size: 15
            color: C.danger
        }
    }
}
