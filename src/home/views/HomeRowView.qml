import QtQuick
import Tavlo.Cards
import Tavlo.Home
import Tavlo.Resume
import Tavlo.Ui

/// One row of the home, in whichever form it has.
Entrance {
    id: view

    required index
    required property string form
    required property string title
    required property var content
    property real inset
    property real posterScale: 1

    height: loader.implicitHeight
    step: 60
    rise: 18

    Loader {
        id: loader
        width: view.width
        sourceComponent: ({
            "continue": resumable, posters, ranked: posters, picks: posters, hero, heroes, channels, genres,
            matches, explore, nudge, surprise: feature, tonight: feature, nostalgia: feature
        })[view.form]
    }

    Component {
        id: resumable
        ContinueStrip { row: view.content; inset: view.inset; showOptions: true; bottomGap: 24 }
    }
    Component {
        id: posters
        PosterStrip {
            title: view.title
            model: view.content
            inset: view.inset
            ranked: view.form === "ranked"
            captioned: view.form === "picks"
            cardWidth: 150 * view.posterScale
            rowHeight: 236 * view.posterScale + (captioned ? Ui.px(20) : 0)
            spacing: ranked ? 14 : 6
            titleGap: 2
            bottomGap: 18
        }
    }
    Component {
        id: channels
        CardStrip {
            title: view.title
            model: view.content?.tiles ?? null
            inset: view.inset
            rowHeight: 102 + Ui.px(16)
            focusScale: 1.05
            radius: 14
            delegate: ChannelCard {
                required property int index
                required property var tile

                height: 102 + Ui.px(16)
                label: tile.title
                channel: tile.item
                onTapped: view.content.choose(index)
            }
        }
    }
    Component {
        id: matches
        CardStrip {
            title: view.title
            model: view.content?.tiles ?? null
            inset: view.inset
            rowHeight: Ui.px(112) + 16
            spacing: 14
            glides: false
            delegate: MatchCard { onTapped: view.content.choose(index) }
        }
    }
    Component {
        id: genres
        CardStrip {
            title: view.title
            model: view.content?.tiles ?? null
            inset: view.inset
            rowHeight: 158
            glides: false
            delegate: GenreTileCard {
                required property int index
                required property var tile

                label: tile.title
                covers: tile.covers
                onTapped: view.content.choose(index)
            }
        }
    }
    Component {
        id: heroes
        CardStrip {
            title: view.title
            model: view.content?.tiles ?? null
            inset: view.inset
            rowHeight: 150
            spacing: 16
            glides: false
            delegate: HeroTile { onTapped: view.content.choose(index) }
        }
    }
    Component {
        id: hero
        HeroCarousel { slides: view.content; inset: view.inset }
    }
    Component {
        id: explore
        ExploreGrid { title: view.title; shortcuts: view.content; inset: view.inset }
    }
    Component {
        id: feature
        FocusRegion {
            implicitHeight: childrenRect.height + 30

            Repeater {
                model: view.content?.tiles ?? null
                FeatureCard {
                    x: view.inset
                    room: view.width - 2 * view.inset
                    form: view.form
                    onTapped: view.content.choose(0)
                }
            }
        }
    }
    Component {
        id: nudge
        FocusRegion {
            implicitHeight: childrenRect.height + 30

            Repeater {
                model: view.content?.tiles ?? null
                NudgeCard {
                    x: view.inset
                    width: Math.min(Ui.px(640), view.width - 2 * view.inset)
                    onViewed: view.content.choose(0)
                    onPutAside: view.content.dismiss(0)
                }
            }
        }
    }
}
