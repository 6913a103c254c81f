import QtQuick
import Tavlo.Ui

/// Stands in the place of episodes that there aren't, or that couldn't be loaded.
Rectangle {
    id: box

    property bool failed: false
    property string reason

    signal retried()

    implicitHeight: column.height + 36
    radius: 12
    color: C.alpha(C.card, 0.6)
    border.color: C.border

    Column {
        id: column

        x: 18
        y: 18
        spacing: 6

        TText { text: I18n.l("Aucun épisode", "No episodes"); weight: 800 }
        TText {
            width: box.width - 36
            bottomPadding: 8
            text: box.reason ? box.reason
                : box.failed ? I18n.l("Impossible de charger les épisodes pour le moment. Réessaie.",
                                      "Could not load the episodes right now. Try again.")
                             : I18n.l("Aucun épisode disponible pour cette série pour le moment. Réessaie plus tard.",
                                      "No episodes are available for this series right now. Try again later.")
            size: 13
            lines: 0
            color: C.muted
        }
        TButton { text: I18n.l("Réessayer", "Retry"); color: C.accent; onTapped: box.retried() }
    }
}
