import QtQuick
import Tavlo.Artwork
import Tavlo.Player
import Tavlo.Ui

/// The strip of the channels that follow the playing one.
Shade {
    id: guide

    required property PlayerSession session

    implicitHeight: 200
    colors: ["transparent", C.alpha("#070C15", 0.94), C.alpha("#070C15", 0.94)]
    stops: [0, 0.4, 1]

    TText {
        x: tiles.x
        y: tiles.y - height - 12
        text: I18n.l("ZAPPER  ·  OK pour changer de chaîne", "ZAP  ·  OK to change channel")
        size: 11
        weight: 800
        tracking: 1.5
        color: C.alpha("white", 0.54)
    }

    Row {
        id: tiles
        x: 45
        y: parent.height - height - 36
        spacing: 10

        Repeater {
            Component.onCompleted: model = guide.session.zapping.following()

            TFocus {
                id: tile

                required property int index
                required property var modelData

                width: Math.min(190, (guide.width - 2 * tiles.x - 50) / 6)
                height: 64
                radius: 12
                ownLook: true
                focusScale: 1.06
                autofocus: index === 0
                label: modelData.name
                onTapped: guide.session.zapping.zapTo(modelData.position)

                Rectangle {
                    anchors.fill: parent
                    radius: tile.radius
                    color: tile.highlighted ? "white" : C.alpha("black", 0.65)
                    border.color: C.alpha("white", tile.highlighted ? 1 : 0.25)
                }
                // Most logos are made for a dark ground.
                Rectangle {
                    id: ground
                    x: 9
                    anchors.verticalCenter: parent.verticalCenter
                    width: 52
                    height: 44
                    radius: 8
                    color: C.card

                    ChannelLogo {
                        anchors { fill: parent; margins: 4 }
                        name: tile.label
                        cover: tile.modelData.cover
                        radius: 5
                    }
                }
                TText {
                    anchors { left: ground.right; right: parent.right; margins: 9 }
                    anchors.verticalCenter: parent.verticalCenter
                    text: tile.label
                    size: 13.5
                    weight: 700
                    lines: 2
                    color: tile.highlighted ? "#10141C" : "white"
                }
            }
        }
    }
}
