import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// Fixtures. Times, badges and names form columns.
TList {
    id: list

    property bool withBadges: false

    anchors { leftMargin: -gutter; rightMargin: -gutter }
    fade: 40
    spacing: 8

    delegate: SportPlate {
        id: row

        required property string day
        required property bool isNear
        required property string badge
        required property string title
        required property string league
        required property var event

        width: list.rowWidth
        label: title
        onTapped: Pages.show("sport_event", { event: event })

        TText {
            id: when
            x: 22
            width: Ui.px(124)
            anchors.verticalCenter: parent.verticalCenter
            text: row.day
            size: 13
            weight: 700
            lines: 2
            color: row.isNear ? C.accent3 : C.muted
        }
        TeamBadge { x: when.x + when.width; visible: list.withBadges; url: row.badge }
        SportWords {
            x: when.x + when.width + (list.withBadges ? 60 : 8)
            width: row.width - x - 52
            title: row.title
            detail: row.league
        }
        Icon {
            x: row.width - 42
            anchors.verticalCenter: parent.verticalCenter
            name: "chevron_right"
            size: 24
            color: row.highlighted ? C.accent3 : C.muted
        }
    }
}
