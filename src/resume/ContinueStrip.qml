import QtQuick
import Tavlo.Cards
import Tavlo.Resume
import Tavlo.Ui

/// The row "Continue watching", with all that its cards do.
CardStrip {
    id: strip

    required property ContinueRow row
    property real cardWidth: 245
    property bool showOptions: false
    /// The first card takes the focus when it appears.
    property bool autofocus: false

    title: I18n.l("Reprendre", "Continue watching")
    model: row?.cards ?? null
    rowHeight: (cardWidth - 6) * 9 / 16 + 12 + Ui.px(40)
    overhang: 3
    focusScale: 1.05

    delegate: ContinueCard {
        required property int index
        required card

        width: strip.cardWidth
        showOptions: strip.showOptions
        autofocus: strip.autofocus && index === 0
        onTapped: strip.row.resume(index)
        onOptions: strip.row.showActions(index)
        onPreviewed: strip.row.preview(index)
    }

    Connections {
        target: strip.row
        enabled: strip.enabled && !Responsive.isPhone
        function onFocusWanted(index) { strip.focusCard(index) }
    }
}
