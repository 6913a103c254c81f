import QtQuick
import Tavlo.Ui

/// What the engine knows of the stream. Answers true to switch the overlay of live figures.
SheetPage {
    id: sheet

    /// {label, value}
    required property var facts
    required property bool overlayShown

    title: I18n.l("Infos techniques", "Technical information")
    closeButton: true
    bodyHeight: body.contentHeight + body.topMargin + body.bottomMargin

    Keys.onPressed: event => {
        FocusNav.letScroll(sheet)
        event.accepted = scroller.scroll(event.key)
    }

    ScrollByKeys { id: scroller; view: body }

    TScroll {
        id: body
        anchors.fill: parent
        leftMargin: 20
        rightMargin: 20
        bottomMargin: 28

        Column {
            width: body.rowWidth

            ListRow {
                width: parent.width
                autofocus: true
                icon: "monitor_heart"
                text: sheet.overlayShown
                      ? I18n.l("Masquer le panneau pendant la lecture", "Hide the panel during playback")
                      : I18n.l("Afficher en direct pendant la lecture", "Show live during playback")
                onTapped: sheet.close(true)
            }
            Item { width: 1; height: 8 }

            Repeater {
                model: sheet.facts

                Row {
                    id: fact

                    required property var modelData

                    x: 20
                    topPadding: 9

                    TText { width: Ui.px(170); text: fact.modelData.label; size: 14; color: C.muted }
                    TText {
                        width: body.rowWidth - 40 - Ui.px(170)
                        text: fact.modelData.value
                        size: 14
                        weight: 600
                        lines: 2
                    }
                }
            }
        }
    }
}
