import QtQuick
import Tavlo.Ui

/// The page "comfort_preview": shows comfort mode on a sample, and answers whether it is wanted.
SheetPage {
    id: page

    property bool comfort: false
    /// The sample's own text scale, whichever mode the rest of the program is in.
    readonly property real sampleScale: (comfort ? 1.2 : 1) / Ui.textScale

    title: I18n.l("Mode Confort", "Comfort mode")
    closeButton: true
    bodyHeight: column.height + 48

    Column {
        id: column
        x: 40
        y: 16
        width: parent.width - 80
        spacing: 16

        SwitchRow {
            width: parent.width
            text: I18n.l("Aperçu du mode Confort", "Preview comfort mode")
            checked: page.comfort
            autofocus: true
            onToggled: on => page.comfort = on
        }

        Rectangle {
            width: parent.width
            height: Math.max(sample.height + 40, Ui.px(128))
            radius: 12
            color: page.comfort ? (C.isLight ? "white" : "black") : C.card
            border.color: page.comfort ? C.focus : C.border

            Column {
                id: sample
                x: 20
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - 40
                spacing: 8

                TText {
                    width: parent.width
                    text: I18n.l("Ta prochaine soirée cinéma", "Your next movie night")
                    size: 20 * page.sampleScale
                    weight: 800
                }
                TText {
                    width: parent.width
                    text: I18n.l("Textes plus grands, contraste renforcé, animations réduites et aperçus automatiques désactivés.",
                                 "Larger text, stronger contrast, reduced motion and automatic previews disabled.")
                    size: 15 * page.sampleScale
                    color: page.comfort ? C.focus : C.muted
                    lines: 0
                }
            }
        }

        TText {
            width: parent.width
            text: I18n.l("Sur cet appareil. Tes réglages habituels seront conservés à la désactivation.",
                         "On this device. Your usual preferences are preserved when disabled.")
            size: 14
            color: C.muted
            lines: 0
        }
        TButton {
            text: I18n.l("Appliquer", "Apply")
            color: C.accent
            onTapped: page.close(page.comfort)
        }
    }
}
