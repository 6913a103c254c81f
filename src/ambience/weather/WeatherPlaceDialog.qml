import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// The page "weather_place".
DialogPage {
    id: page

    title: I18n.l("Météo sur l'accueil", "Weather on the home screen")
    text: I18n.l("Seule la ville est envoyée au service Open-Meteo.",
                 "Only the city is sent to the Open-Meteo service.")
    Component.onCompleted: Qt.callLater(field.startEdit)

    WeatherPlaceSearch { id: search }

    TvInput {
        id: field
        width: page.innerWidth
        value: search.initial
        hint: I18n.l("Ville", "City")
        icon: "location_on"
        autofocus: true
        onEdited: text => search.type(text)
        onAccepted: done.take()
    }
    TText { width: page.innerWidth; text: search.outcome; weight: 600; color: C.accent2; lines: 2 }

    buttons: TButton {
        id: done
        text: I18n.l("Fermer", "Close")
        color: C.accent
        onTapped: page.close()
    }
}
