import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The household's sources.
Page {
    id: page

    SourceManager { id: sources }

    AmbientGround {}

    ScreenTitle {
        id: title
        text: I18n.l("Mes sources", "My sources")
        onBack: page.close()
    }

    TScroll {
        id: scroll
        anchors { top: title.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }
        gutter: 24
        leftMargin: 64
        rightMargin: 64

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
                onTapped: Pages.show("add_source", { canGoBack: true })
            }
        }
    }
}
