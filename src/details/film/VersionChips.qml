import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The versions of a film, of which the outlined one plays.
Column {
    id: section

    required property VersionChoice versions

    visible: versions.chips.count > 0
    spacing: 8

    TText { text: I18n.l("VERSIONS", "VERSIONS"); size: 11.5; weight: 700; tracking: 1.2; color: C.muted }
    Flow {
        width: section.width
        spacing: 10

        Repeater {
            model: section.versions.chips

            TFocus {
                id: chip

                required property int index
                required property string headline
                required property string detail
                required property bool selected

                // With room for the check mark either way, so that picking moves nothing.
                width: Math.max(120, Math.min(Ui.px(240), 28 + Math.max(name.implicitWidth + 20, facts.implicitWidth)))
                height: Ui.px(34) + 20
                label: headline
                focusScale: 1.04
                onTapped: section.versions.pick(index)

                Rectangle {
                    anchors.fill: parent
                    radius: chip.radius
                    color: chip.selected ? C.alpha(C.accent, 0.18) : C.alpha(C.card, 0.72)
                    border.width: chip.selected ? 2 : 1
                    border.color: chip.selected ? C.accent : C.border

                    Behavior on color { ColorAnimation { duration: Perf.anim(160) } }
                    Behavior on border.color { ColorAnimation { duration: Perf.anim(160) } }
                }
                Column {
                    x: 14
                    anchors.verticalCenter: parent.verticalCenter

                    TText {
                        id: name

                        x: chip.selected ? 20 : 0
                        width: chip.width - 28 - x
                        text: chip.headline
                        size: 14
                        weight: 700

                        Icon {
                            anchors.verticalCenter: parent.verticalCenter
                            x: -21
                            visible: chip.selected
                            name: "check"
                            size: 17
                            color: C.accent
                        }
                    }
                    TText {
                        id: facts

                        width: chip.width - 28
                        visible: text !== ""
                        text: chip.detail
                        size: 12
                        color: C.muted
                    }
                }
            }
        }
    }
    TText {
        width: section.width
        visible: section.versions.skipsUhd
        text: I18n.l("La 4K n'a pas pu être lue sur cet appareil récemment : la meilleure autre version est proposée.",
                     "4K could not be played on this device lately: the best other version is suggested.")
        size: 12.5
        lines: 0
        color: C.muted
    }
}
