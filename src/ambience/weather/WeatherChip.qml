import QtQuick
import Tavlo.Ambience
import Tavlo.Ui

/// Follows a `BrowsingClock` in a row, once the household has named its place.
Row {
    visible: weather.text !== ""

    HomeWeather { id: weather }

    TText { text: "  ·  "; size: 13.5; weight: 500; color: C.muted }
    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: weather.icon
        size: Ui.px(15.5)
        color: C.muted
    }
    TText { leftPadding: 5; text: weather.text; size: 13.5; weight: 500; color: C.muted }
}
