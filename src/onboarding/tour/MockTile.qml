import QtQuick
import Tavlo.Ui

/// Stands for a picture in the tour's drawings.
Shade {
    property int pair: 0

    radius: 5
    from: Qt.point(0, 0)
    to: Qt.point(1, 1)
    colors: [["#3E7BFF", "#7A3DD8"], ["#E8794A", "#8B1F3A"], ["#29C5E8", "#1B3F8F"],
             ["#3FBF8A", "#14505C"], ["#E0B341", "#9A4A1C"], ["#B55CE0", "#2A2A7A"]][pair % 6]
}
