import QtQuick
import Tavlo.Cards
import Tavlo.Search
import Tavlo.Ui

/// All that a search has found, group by group.
TScroll {
    id: results

    required property Search search
    property real inset

    gutter: 0
    topMargin: 12

    Flow {
        width: results.width

        ResultGroup {
            title: I18n.l("Films", "Films")
            inset: results.inset
            query: results.search.query
            cardWidth: 150
            rowHeight: 222
            overhang: 8
            spacing: 0
            model: results.search.films
            delegate: poster
        }
        ResultGroup {
            title: I18n.l("Séries", "Series")
            inset: results.inset
            query: results.search.query
            cardWidth: 150
            rowHeight: 222
            overhang: 8
            spacing: 0
            model: results.search.series
            delegate: poster
        }
        ResultGroup {
            title: I18n.l("Chaînes", "Channels")
            inset: results.inset
            query: results.search.query
            cardWidth: 168
            rowHeight: 80 + Ui.px(20)
            model: results.search.live.channels
            delegate: ChannelCard {
                required property int index
                required property var card

                label: card.caption
                channel: card.item
                sourceLabel: card.sourceLabel
                onTapped: results.search.live.play(index)
            }
        }
        ResultGroup {
            title: I18n.l("Programmes", "Programs")
            inset: results.inset
            query: results.search.query
            cardWidth: Ui.px(246)
            rowHeight: 52 + Ui.px(48)
            model: results.search.live.programs
            delegate: ProgramCard {
                required property int index

                width: Ui.px(246)
                height: 52 + Ui.px(48)
                onTapped: results.search.live.chooseProgram(index)
            }
        }
        ResultGroup {
            title: I18n.l("Personnes", "People")
            inset: results.inset
            query: results.search.query
            cardWidth: Ui.px(246)
            rowHeight: 80
            model: results.search.people
            delegate: PersonCard {
                required property int index

                width: Ui.px(246)
                height: 80
                onTapped: results.search.openPerson(index)
            }
        }
    }
    Component {
        id: poster

        PosterCard {
            required card

            height: 222
            open: card => results.search.open(card)
        }
    }
}
