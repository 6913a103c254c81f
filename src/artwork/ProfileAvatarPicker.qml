pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// The avatars that ship with the program, to choose one from. Give it a width.
FocusRegion {
    id: picker

    /// The profile's avatar.
    property string selected
    property bool compact: false
    /// The largest size of a tile.
    property real maxTileSize: compact ? 48 : 84

    readonly property real gap: compact ? 8 : 14
    /// The fewest that keep the tiles small enough and leave no row half empty.
    readonly property int columns: sizeFor(4) <= maxTileSize ? 4
                                 : sizeFor(6) <= maxTileSize ? 6
                                 : sizeFor(8) <= maxTileSize ? 8 : 12
    readonly property real tileSize: Math.max(0, Math.min(sizeFor(columns), maxTileSize))

    /// With the address to store in the profile.
    signal chosen(string address)

    function sizeFor(count: int): real { return Math.floor((width + gap) / count - gap) }

    implicitWidth: 400
    implicitHeight: grid.implicitHeight

    Grid {
        id: grid

        anchors.horizontalCenter: parent.horizontalCenter
        columns: picker.columns
        spacing: picker.gap

        Repeater {
            model: Avatars.builtIn

            TFocus {
                id: tile

                required property profileAvatarChoice modelData
                readonly property bool isSelected: Avatars.picture(picker.selected) === portrait.url

                width: picker.tileSize
                height: width
                radius: width * 0.27
                focusScale: 1.14
                label: modelData.label
                onTapped: picker.chosen(modelData.address)

                Binding {
                    when: tile.isSelected
                    restoreMode: Binding.RestoreNone
                    target: picker
                    property: "entry"
                    value: tile
                }

                ProfileAvatar {
                    id: portrait

                    avatar: tile.modelData.address
                    size: tile.width
                    radius: tile.radius
                    opacity: tile.isSelected || tile.highlighted ? 1 : 0.78
                }

                Rectangle {
                    visible: tile.isSelected
                    x: tile.width - width + 3
                    y: x
                    z: 101 // above the focus ring
                    width: picker.compact ? 19 : 26
                    height: width
                    radius: width / 2
                    color: C.text
                    border.color: C.bg
                    border.width: 2

                    Icon { anchors.centerIn: parent; name: "check"; size: parent.width - 5; color: C.bg }
                }
            }
        }
    }
}
