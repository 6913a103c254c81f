import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// The sports section.
Section {
    id: screen

    readonly property bool _hasTitle: !classic && !Responsive.isPhone // there the shell names it

    entry: sports.hasKey && !classic ? tabs : null // from the bar to the open tab
    focusTarget: () => {
        if (!sports.hasKey) return setup.field
        if (sports.tab !== Sports.ForMe) return tabs.entry
        return sports.forMe.loading ? null : mine.count > 0 ? mine : tabs.entry
    }
    backdrop: AmbientGround {}
    onActiveChanged: if (active) sports.refreshOnNewDay()

    Sports { id: sports }

    SportsKeySetup { id: setup; anchors.fill: parent; visible: !sports.hasKey; sports: sports }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(Ui.px(880), screen.width - 48)
        height: screen.height
        visible: sports.hasKey

        TText {
            id: title
            anchors.verticalCenter: key.verticalCenter
            visible: screen._hasTitle
            text: I18n.l("Sports", "Sports")
            size: 24
            weight: 900
        }
        TButton {
            id: key
            anchors.right: parent.right
            y: screen.classic ? 16 : 6
            icon: "key"
            text: I18n.l("Clé", "Key")
            verticalPadding: 9
            onTapped: sports.showKey()
        }
        FocusRegion {
            id: tabs
            y: screen._hasTitle ? key.y + key.height + 8 : key.y
            width: pills.width
            height: pills.height
            entry: pills.children[sports.tab]

            Row {
                id: pills
                spacing: 8

                Pill {
                    text: I18n.l("Pour moi", "For me")
                    selected: sports.tab === Sports.ForMe
                    autofocus: selected
                    onTapped: sports.tab = Sports.ForMe
                }
                Pill {
                    text: I18n.l("Sports", "Sports")
                    selected: sports.tab === Sports.AllSports
                    autofocus: selected
                    onTapped: sports.tab = Sports.AllSports
                }
                Pill {
                    text: I18n.l("Suivis", "Following")
                    selected: sports.tab === Sports.Following
                    onTapped: sports.tab = Sports.Following
                }
            }
        }
        Item {
            anchors { fill: parent; topMargin: tabs.y + tabs.height + 6 }

            Item {
                anchors.fill: parent
                visible: sports.tab === Sports.ForMe

                EventList { id: mine; anchors.fill: parent; withBadges: true; model: sports.forMe.rows }
                ListingNotice {
                    anchors.fill: parent
                    visible: sports.teams.mine.count > 0 && mine.count === 0
                    listing: sports.forMe
                    emptyText: I18n.l("Pas de match à venir pour tes équipes.", "No upcoming fixtures for your teams.")
                    onRetry: sports.loadForMe()
                    onChangeKey: sports.showKey()
                }
                EmptyState {
                    anchors.centerIn: parent
                    visible: sports.teams.mine.count === 0
                    icon: "shield"
                    title: I18n.l("Suis tes équipes pour voir leurs prochains matchs ici.",
                                  "Follow your teams to see their next fixtures here.")

                    TButton {
                        text: I18n.l("Choisir mes équipes", "Pick my teams")
                        color: C.accent
                        onTapped: {
                            sports.tab = Sports.Following
                            following.field.take()
                        }
                    }
                }
            }
            LeaguesTab {
                anchors.fill: parent
                visible: sports.tab === Sports.AllSports
                browser: sports.browser
                onChangeKey: sports.showKey()
            }
            FollowingTab {
                id: following
                anchors.fill: parent
                visible: sports.tab === Sports.Following
                teams: sports.teams
            }
        }
    }
}
