import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// A league's table. Its rows take the focus only so that the remote can walk it.
Item {
    id: table

    property alias model: list.model
    property alias note: remark.text

    component Figure: TText {
        width: Ui.px(52)
        horizontalAlignment: Text.AlignRight
        size: 15
        color: C.muted
    }

    Column {
        id: head
        width: parent.width
        topPadding: 12
        spacing: 8

        TText { id: remark; width: parent.width; visible: text !== ""; size: 13.5; lines: 2; color: C.muted }
        TText {
            width: parent.width
            leftPadding: Ui.px(92)
            text: I18n.l("Équipe", "Team")
            color: C.muted

            Row {
                anchors { right: parent.right; rightMargin: 22 }

                Figure { text: I18n.l("J", "P") }
                Figure { text: I18n.l("Diff", "GD") }
                Figure { text: I18n.l("Pts", "Pts"); weight: 700; color: C.text }
            }
        }
    }
    TList {
        id: list
        anchors { fill: parent; topMargin: head.height; leftMargin: -gutter; rightMargin: -gutter }
        fade: 40
        spacing: 4

        delegate: SportPlate {
            id: row

            required property int rank
            required property int played
            required property int points
            required property int goalDiff
            required property string team
            required property string badge

            width: list.rowWidth
            height: Ui.px(42)
            radius: 10
            label: team
            inert: true

            TText { x: 22; anchors.verticalCenter: parent.verticalCenter; text: row.rank; weight: 700 }
            TeamBadge { x: Ui.px(54); size: 26; url: row.badge }
            TText {
                anchors { left: parent.left; leftMargin: Ui.px(92); right: figures.left; verticalCenter: parent.verticalCenter }
                text: row.team
                size: 16
                weight: 600
            }
            Row {
                id: figures
                anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }

                Figure { text: row.played }
                Figure { text: (row.goalDiff > 0 ? "+" : "") + row.goalDiff }
                Figure { text: row.points; weight: 700; color: C.text }
            }
        }
    }
}
