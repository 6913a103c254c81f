import QtQuick
import Tavlo.Cards
import Tavlo.Search
import Tavlo.Ui

/// Below an empty field. The top tens come last, since they come late or never.
TScroll {
    id: view

    required property SearchStart start
    property real inset

    /// A recent search is wanted again.
    signal repeated(string query)
    signal cleared()

    gutter: 0
    topMargin: 12

    Column {
        width: view.width

        Flow {
            x: view.inset
            width: view.width - 2 * x
            visible: recent.count > 0
            spacing: 8
            bottomPadding: 20

            Repeater {
                id: recent

                model: view.start.recent

                Pill {
                    required property string modelData

                    icon: "history"
                    text: modelData.length > 28 ? modelData.slice(0, 27) + "…" : modelData
                    onTapped: view.repeated(modelData)
                }
            }
            Pill {
                icon: "close"
                text: I18n.l("Effacer", "Clear")
                onTapped: {
                    view.cleared()
                    view.start.clearRecent()
                }
            }
        }
        CardStrip {
            width: view.width
            visible: model.count > 0
            title: I18n.l("Genres", "Genres")
            inset: view.inset
            rowHeight: 158
            bottomGap: 22
            glides: false
            model: view.start.genres
            delegate: GenreTileCard {
                required property int index
                required property string name
                required covers

                label: name
                onTapped: view.start.openGenre(index)
            }
        }
        PosterStrip {
            width: view.width
            visible: model.count > 0
            title: I18n.l("Top 10 films de la semaine", "Top 10 films this week")
            inset: view.inset
            titleGap: 0
            bottomGap: 12
            ranked: true
            model: view.start.topFilms
        }
        PosterStrip {
            width: view.width
            visible: model.count > 0
            title: I18n.l("Top 10 séries de la semaine", "Top 10 series this week")
            inset: view.inset
            titleGap: 0
            bottomGap: 12
            ranked: true
            model: view.start.topSeries
        }
    }
}
