import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The faces of a title's cast; each leads to that person's page.
Rail {
    id: rail

    required property TitleRails rails
    readonly property real _side: Ui.px(112)

    title: I18n.l("Distribution", "Cast")
    rowHeight: _side + 11 + Ui.px(40)
    model: rails.cast
    delegate: Entrance {
        id: member

        required index
        required property string name
        required property string role
        required property string photo
        required property string initials

        width: rail._side
        height: rail.rowHeight
        step: 50

        TFocus {
            id: tile

            anchors.fill: parent
            label: member.name
            radius: 14
            focusScale: 1.06
            ownLook: true
            ownFrame: true
            onTapped: rail.rails.openPerson(member.index)

            Rectangle {
                width: rail._side
                height: rail._side
                radius: 14
                color: "transparent"
                border { width: Ui.focusWidth; color: C.alpha(Ui.strongFocus ? Ui.focusColor : C.accent, tile.highlighted ? 1 : 0) }

                Behavior on border.color { ColorAnimation { duration: Motion.guide(140) } }
                Portrait {
                    anchors { fill: parent; margins: Ui.focusWidth }
                    radius: 14 - Ui.focusWidth
                    url: member.photo
                    pictureWidth: 220
                    initials: member.initials
                }
            }
            Column {
                x: Ui.focusWidth
                y: rail._side + 7
                spacing: 1

                FocusMarquee { width: rail._side - 2; text: member.name; size: 13; weight: 500; active: tile.highlighted }
                TText {
                    width: rail._side - 2
                    text: member.role
                    size: 11.5
                    weight: tile.highlighted ? 600 : 400
                    color: tile.highlighted ? C.accent2 : C.muted
                }
            }
        }
    }
}
