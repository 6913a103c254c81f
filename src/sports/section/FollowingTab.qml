import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// The tab "Following".
TScroll {
    id: tab

    required property TeamFinder teams
    readonly property alias field: field

    component TeamLine: SportPlate {
        id: line

        required property int index
        required property string name
        required property string about
        required property string badge
        required property bool followed

        width: parent ? parent.width : 0
        label: name

        TeamBadge { x: 18; url: line.badge }
        SportWords { x: 78; width: line.width - x - 64; title: line.name; detail: line.about }
        Icon {
            x: line.width - 50
            anchors.verticalCenter: parent.verticalCenter
            name: line.followed ? "check_circle" : "add_circle"
            filled: line.followed
            size: 28
            color: line.followed ? C.accent : line.highlighted ? C.text : C.muted
        }
    }

    anchors { leftMargin: -gutter; rightMargin: -gutter }
    fade: 40

    Column {
        width: tab.rowWidth
        spacing: 8

        TvInput {
            id: field
            width: parent.width
            hint: I18n.l("Chercher une équipe (ex. Marseille, Lakers…)", "Search for a team (e.g. Arsenal, Lakers…)")
            value: tab.teams.query
            onEdited: text => tab.teams.query = text
        }
        Item {
            width: parent.width
            height: 44
            visible: tab.teams.searches && tab.teams.results.rows.count === 0

            Spinner { anchors.centerIn: parent; visible: tab.teams.results.loading; size: 20 }
            TText {
                anchors.centerIn: parent
                visible: !tab.teams.results.loading
                text: tab.teams.results.trouble || I18n.l("Aucune équipe trouvée.", "No team found.")
                color: C.muted
            }
        }
        Repeater {
            model: tab.teams.results.rows
            TeamLine { onTapped: tab.teams.toggleResult(index) }
        }
        TText {
            visible: tab.teams.mine.count > 0
            topPadding: 14
            text: I18n.l("MES ÉQUIPES", "MY TEAMS")
            size: 13
            weight: 800
            tracking: 1.5
            color: C.accent3
        }
        Repeater {
            model: tab.teams.mine
            TeamLine { onTapped: tab.teams.toggleMine(index) }
        }
    }
}
