import QtQuick
import Tavlo.Ui

/// The title at the foot of a poster, on enough black to hide the one that is printed there.
Shade {
    id: band

    property alias text: title.text
    property alias lines: title.lines

    readonly property real _share: Math.min(1, (title.height + 48) / Math.max(height, 1))

    radius: 8
    colors: ["transparent", "#DB000000", "#F5000000"]
    stops: [1 - _share, 1 - 0.42 * _share - 0.04, 1]

    TText {
        id: title
        x: 8
        y: band.height - height - 8
        width: band.width - 16
        size: 12
        weight: 600
        color: "#F2F0F6"
    }
}
