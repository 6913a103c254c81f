import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// Five stars to give, and what others have given.
Row {
    id: row

    required property FilmRating rating

    spacing: 2

    Repeater {
        model: 5

        Entrance {
            id: star

            required index
            readonly property bool given: row.rating.stars > index

            TFocus {
                id: tile

                implicitWidth: 26
                implicitHeight: 26
                label: (star.index + 1) + "/5"
                radius: 6
                focusScale: 1.15
                onTapped: row.rating.rate(star.index + 1)

                Icon {
                    anchors.centerIn: parent
                    name: "star"
                    filled: star.given
                    size: 22
                    scale: star.given ? 1.12 : 1
                    color: tile.highlighted ? C.accent3 : star.given ? C.accent : C.muted

                    Behavior on scale { NumberAnimation { duration: Perf.anim(220); easing.type: Easing.OutBack } }
                }
            }
        }
    }
    TText {
        anchors.verticalCenter: parent.verticalCenter
        visible: text !== ""
        leftPadding: 10
        text: row.rating.summary
        size: 13.5
        color: C.muted
    }
    TText {
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(implicitWidth, row.width - x)
        leftPadding: 10
        text: row.rating.household
        size: 13.5
        color: C.accent2
    }
}
