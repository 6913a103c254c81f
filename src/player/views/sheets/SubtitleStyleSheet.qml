import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The look of subtitles, for all titles, and their timing, for the one that plays.
SheetPage {
    id: sheet

    /// Null once the title has closed, while the sheet still slides away.
    required property TrackChoice tracks

    title: I18n.l("Sous-titres — style & synchro", "Subtitles — style & sync")
    closeButton: true
    bodyHeight: body.contentHeight + body.topMargin + body.bottomMargin

    Component.onCompleted: FocusNav.give(presets.itemAt(Math.max(0, style.presetIndex)))

    SubtitleStyle { id: style }

    TScroll {
        id: body
        anchors.fill: parent
        leftMargin: 40
        rightMargin: 40
        topMargin: 16
        bottomMargin: 24

        Column {
            width: body.rowWidth

            Shade {
                width: parent.width
                height: 78
                radius: 12
                from: Qt.point(0, 0)
                to: Qt.point(1, 1)
                colors: ["#34445E", "#131A28"]

                SubtitleText {
                    y: parent.height - height - 10
                    width: parent.width
                    text: I18n.l("Exemple de sous-titre", "Sample subtitle")
                    look: style.look
                    baseSize: 20
                }
            }

            Row {
                topPadding: 14
                bottomPadding: 10
                spacing: 12

                Repeater {
                    id: presets
                    model: style.presets

                    SubtitlePresetTile {
                        required property int index
                        required property var modelData

                        width: (body.rowWidth - 24) / 3
                        label: modelData.name
                        look: modelData.look
                        current: index === style.presetIndex
                        onTapped: style.applyPreset(index)
                    }
                }
            }

            StyleRow {
                id: sizeRow
                icon: "format_size"
                text: I18n.l("Taille", "Size")

                StyleStepper {
                    name: sizeRow.text
                    value: Math.round(style.look.scale * 100) + "%"
                    onStepped: steps => style.stepScale(steps)
                }
            }
            StyleRow {
                icon: "palette"
                text: I18n.l("Couleur", "Colour")

                Repeater {
                    model: style.swatches

                    SubtitleSwatch {
                        required property color modelData

                        color: modelData
                        current: Qt.colorEqual(C.alpha(style.look.color, 1), color)
                        onTapped: style.setColor(color)
                    }
                }
            }
            StyleRow {
                id: heightRow
                icon: "height"
                text: I18n.l("Position (hauteur)", "Position (height)")

                StyleStepper {
                    name: heightRow.text
                    value: Math.round(style.bottom)
                    onStepped: steps => style.stepBottom(steps)
                }
            }
            StyleRow {
                id: boxRow
                icon: "format_color_fill"
                text: I18n.l("Fond derrière le texte", "Background behind the text")

                TButton {
                    style: TButton.Small
                    width: 80 + Ui.px(76)
                    label: boxRow.text
                    text: style.look.boxed ? I18n.l("Boîte", "Box") : I18n.l("Contour", "Outline")
                    onTapped: style.setBoxed(!style.look.boxed)
                }
            }
            StyleRow {
                id: delayRow
                icon: "timer"
                text: I18n.l("Synchro (décalage)", "Sync (delay)")

                TButton { style: TButton.Small; text: "0"; onTapped: sheet.tracks.resetSubtitleDelay() }
                StyleStepper {
                    name: delayRow.text
                    value: sheet.tracks?.subtitleDelay ?? ""
                    onStepped: steps => sheet.tracks.stepSubtitleDelay(steps)
                }
            }
        }
    }
}
