import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// The tab "Sports".
Item {
    id: tab

    required property LeagueBrowser browser

    readonly property bool _hasLeagues: browser.leagues.rows.count > 0

    signal changeKey()

    component Choices: TList {
        x: -gutter
        width: parent.width + 2 * gutter
        orientation: ListView.Horizontal
        clip: true
        spacing: 8
    }

    Column {
        id: choices
        width: parent.width
        topPadding: 4

        Choices {
            height: Ui.px(40) + 14
            model: tab.browser.sports
            delegate: Item {
                id: sport

                required property string key
                required property string name

                width: sportPill.width
                height: sportPill.height + 14

                Pill {
                    id: sportPill
                    y: 7
                    text: sport.name
                    selected: sport.key === tab.browser.sport
                    onTapped: tab.browser.chooseSport(sport.key)
                }
            }
        }
        Item {
            width: parent.width
            height: Ui.px(34) + 14
            visible: tab._hasLeagues

            Choices {
                width: parent.width - views.width
                height: parent.height
                model: tab.browser.leagues.rows
                delegate: Item {
                    id: league

                    required property int index
                    required property string key
                    required property string name

                    width: leaguePill.width
                    height: leaguePill.height + 14

                    Pill {
                        id: leaguePill
                        y: 7
                        small: true
                        text: league.name
                        selected: league.key === tab.browser.leagueId
                        onTapped: tab.browser.chooseLeague(league.index)
                    }
                }
            }
            Row {
                id: views
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                spacing: 8

                Pill {
                    small: true
                    text: I18n.l("Calendrier", "Fixtures")
                    selected: !tab.browser.showsTable
                    onTapped: tab.browser.showTable(false)
                }
                Pill {
                    small: true
                    text: I18n.l("Classement", "Standings")
                    selected: tab.browser.showsTable
                    onTapped: tab.browser.showTable(true)
                }
            }
        }
    }
    Item {
        anchors { fill: parent; topMargin: choices.height }

        EventList { anchors.fill: parent; visible: !tab.browser.showsTable; model: tab.browser.events.rows }
        StandingsTable {
            anchors.fill: parent
            visible: tab.browser.showsTable && tab.browser.table.rows.count > 0
            model: tab.browser.table.rows
            note: tab.browser.tableNote
        }
        ListingNotice {
            anchors.fill: parent
            listing: !tab._hasLeagues ? tab.browser.leagues
                   : tab.browser.showsTable ? tab.browser.table : tab.browser.events
            emptyText: tab.browser.emptyText
            onRetry: tab._hasLeagues ? tab.browser.showTable(tab.browser.showsTable) : tab.browser.reload()
            onChangeKey: tab.changeKey()
        }
    }
}
