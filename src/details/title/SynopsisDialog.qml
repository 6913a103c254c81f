import QtQuick
import Tavlo.Ui

/// The whole of a synopsis.
DialogPage {
    id: page

    property string story
    readonly property bool scrolls: words.maximum > 0

    title: I18n.l("Synopsis", "Synopsis")
    cardWidth: 760
    buttons: TButton { text: I18n.l("Fermer", "Close"); color: C.accent; autofocus: !page.scrolls; onTapped: page.close() }

    AutoScrollingText {
        id: words

        width: page.innerWidth
        height: Math.min(implicitHeight, Math.min(560, page.height - 32) - Ui.px(210))
        label: page.title
        focusable: page.scrolls
        autofocus: page.scrolls
        text: page.story
        size: 15
        leading: 1.6
        color: C.text
        onTapped: page.close()
        inert: false
    }
    TText {
        visible: page.scrolls
        text: I18n.l("Défilement automatique · ↑ ↓ pour ajuster", "Auto-scroll · ↑ ↓ to adjust")
        size: 12
        color: C.muted
    }
}
