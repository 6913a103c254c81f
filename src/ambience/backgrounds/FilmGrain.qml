import QtQuick
import Tavlo.Ambience

/// A faint grain over whatever lies below, if the household wants it.
Image {
    visible: Decor.hasGrain
    source: Decor.hasGrain ? "qrc:/assets/textures/grain.png" : ""
    fillMode: Image.Tile
    opacity: 0.035
}
