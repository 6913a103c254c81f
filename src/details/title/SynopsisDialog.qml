import QtQuick
import Tavlo.Ui

/// The whole of a synopsis.
DialogPage {
    id: page

    property string story

    title: I18n.l("Synopsis", "Synopsis")
    cardWidth: 760
    buttons: TButton { text: I18n.l("Fermer", "Close"); onTapped: page.close() }

    AutoScrollingText {
        width: page.innerWidth
        height: Math.min(implicitHeight, Math.min(560, page.height - 32) - Ui.px(210))
        label: page.title
        autofocus: true
        text: page.story
        size: 15
        leading: 1.6
        color: C.text
        onTapped: page.close()
        inert: false
    }
    TText {
        text: I18n.l("Défilement automatique · ↑ ↓ pour ajuster", "Auto-scroll · ↑ ↓ to adjust")
        size: 12
        color: C.muted
    }
}
