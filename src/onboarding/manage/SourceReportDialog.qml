import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// A source's health, below the result of its test if there was one.
DialogPage {
    id: page

    required property string sourceId
    property string verdict
    property string details

    cardWidth: 500

    Column {
        width: page.innerWidth
        visible: page.verdict !== ""
        spacing: 10

        TText { width: parent.width; text: page.verdict; size: 16; weight: 600; lines: 0 }
        TText { width: parent.width; text: page.details; size: 14; lines: 0; leading: 1.5; color: C.muted }
        TText {
            topPadding: 8
            text: I18n.l("Sur les 30 derniers jours", "Over the last 30 days")
            size: 14
            weight: 700
        }
    }
    SourceHealthPanel { width: page.innerWidth; sourceId: page.sourceId }

    buttons: TButton {
        text: I18n.l("OK", "OK")
        color: C.accent
        autofocus: true
        onTapped: page.close()
    }
}
