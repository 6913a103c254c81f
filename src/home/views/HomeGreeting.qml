import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// The head of the home: the greeting, and below it date, time and weather.
Column {
    id: head

    property alias text: words.text

    spacing: 4

    Entrance {
        rise: 14
        duration: 620
        height: Ui.px(32)

        TText { id: words; y: -Ui.px(3); width: head.width; size: 30; weight: 800; tracking: -0.5 }
    }
    Row {
        BrowsingClock { withDate: true }
        Loader { active: Responsive.isWide; sourceComponent: WeatherChip {} }
    }
}
