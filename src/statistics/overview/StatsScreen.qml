import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// The page "stats": what the profile has watched, on one screen where there is room for that.
Page {
    id: page

    readonly property bool _wide: width >= 1100
    readonly property real _side: Math.max(20, (width - 1560) / 2)
    readonly property real _unit: Math.max(Ui.textScale, Math.min(1.3, (height - 122) / 600))

    /// Has no tiles, so it may come some frames later: all at once would hold up the interface.
    component Later: Loader { asynchronous: true }

    Statistics { id: stats }
    AmbientGround {}
    ScreenTitle {
        id: bar
        x: page._side - 8
        y: 12
        room: ways.x - x - 12
        text: I18n.l("Statistiques", "Statistics")
        autofocus: stats.isEmpty
        onBack: page.close()
    }
    Row {
        id: ways
        x: page.width - page._side - width
        anchors.verticalCenter: bar.verticalCenter
        spacing: 10

        TButton {
            visible: stats.offersRank
            text: I18n.l("Mon rang", "My rank")
            verticalPadding: 9
            focusScale: 1.06
            onTapped: Pages.show("rank")
        }
        TButton {
            text: I18n.l("Historique", "History")
            verticalPadding: 9
            focusScale: 1.06
            onTapped: Pages.show("history")
        }
    }
    EmptyState {
        anchors.centerIn: parent
        visible: stats.isEmpty
        icon: "local_fire_department"
        title: I18n.l("Regarde quelques titres et reviens — tes stats vivront ici.",
                      "Watch a few titles and come back — your stats will live here.")
    }

    DpadScroll {
        id: scroll
        x: page._side - 12
        y: bar.y + bar.height - 2
        width: page.width - 2 * x
        height: page.height - y
        visible: !stats.isEmpty

        Grid {
            id: grid

            readonly property real narrow: page._wide ? Math.round((scroll.rowWidth - spacing) * 0.393) : scroll.rowWidth
            readonly property real broad: page._wide ? scroll.rowWidth - spacing - narrow : scroll.rowWidth

            columns: page._wide ? 2 : 1
            spacing: 18

            YearHero { width: grid.narrow; height: 150 * page._unit; statistics: stats; autofocus: true; onTapped: Pages.show("wrapped") }
            Grid {
                id: tiles
                columns: grid.broad < Ui.px(480) ? 2 : 4
                spacing: 10

                Repeater {
                    model: stats.tiles

                    StatCard {
                        id: tile

                        required property var modelData

                        width: (grid.broad + tiles.spacing) / tiles.columns - tiles.spacing
                        height: 150 * page._unit

                        Icon { x: 4; name: tile.modelData.icon; filled: true; size: 30; color: C.accent3 }
                        BigNumber { x: 4; y: parent.height - height - 4; modelData: tile.modelData }
                    }
                }
            }
            Later {
                width: grid.narrow
                height: 196 * page._unit
                sourceComponent: ActivityMap { days: stats.activity }
            }
            Later {
                width: grid.broad
                height: 196 * page._unit
                sourceComponent: RecordsCard { records: stats.records }
            }
            Later {
                width: grid.narrow
                height: 254 * page._unit
                sourceComponent: ChallengesCard { challenges: stats.challenges }
            }
            Later {
                id: badges

                readonly property int columns: width < 640 ? 2 : 4

                width: grid.broad
                height: (columns === 4 ? 254 : 466) * page._unit
                sourceComponent: BadgesCard { columns: badges.columns; statistics: stats }
            }
        }
    }
}
