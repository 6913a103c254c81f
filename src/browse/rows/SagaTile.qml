import QtQuick
import Tavlo.Ui

/// A `SagaEntry`: its name over the cover of its first film.
TFocus {
    id: tile

    required property int index
    required property string title
    required property int titles
    required property var first

    label: title
    focusScale: 1.03

    Rectangle { anchors.fill: parent; radius: tile.radius; color: C.surface }
    NetImage { anchors.fill: parent; url: tile.first.cover; pictureWidth: 320; radius: tile.radius }
    Shade {
        anchors.fill: parent
        radius: tile.radius
        colors: [C.alpha("black", 0.85), C.alpha("black", 0.15)]
        from: Qt.point(0, 0.5)
        to: Qt.point(1, 0.5)
    }
    Rectangle { anchors.fill: parent; radius: tile.radius; color: "transparent"; border.color: C.border }

    Column {
        x: 16
        y: tile.height - height - 14
        width: tile.width - 48
        spacing: 3

        Icon { name: "collections_bookmark"; size: 20; color: C.isLight ? "white" : C.accent3 }
        TText { width: parent.width; text: tile.title; size: 18; weight: 800; lines: 2; color: "white" }
        TText {
            text: I18n.counted(tile.titles, I18n.l("%1 titre", "%1 title"), I18n.l("%1 titres", "%1 titles"))
            size: 13
            color: C.alpha("white", 0.7)
        }
    }
}
