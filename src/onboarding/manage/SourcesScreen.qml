import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The household's sources.
TitledPage {
    title: I18n.l("Mes sources", "My sources")

    SourceManager { id: sources }

    TScroll {
        id: scroll
        anchors.fill: parent
        leftMargin: Responsive.pageInset
        rightMargin: Responsive.pageInset

        Column {
            id: column
            width: Math.min(scroll.rowWidth, Ui.px(1152))
            spacing: 12

            Repeater {
                model: sources.rows
                SourceTile { width: column.width; manager: sources }
            }
            Item { width: 1; height: 1 }
            TButton {
                icon: "add"
                text: I18n.l("Ajouter une source", "Add a source")
                color: C.accent
                autofocus: sources.rows.count === 0
                onTapped: Pages.show("source", { canGoBack: true })
            }
        }
    }
}
