import QtQuick
import Tavlo.Ui
import Tavlo.Backdrop
import Tavlo.Browse

/// The title in preview, as a column beside the wall.
Item {
    id: side

    required property TitlePreview preview
    required property TitleInfo info
    property bool active: false

    Shade { anchors.fill: parent; colors: [C.alpha(poster.tint, 0.14), "transparent"] }
    Rectangle { x: parent.width - 1; width: 1; height: parent.height; color: C.border }

    TScroll {
        anchors.fill: parent
        visible: side.preview.hasTitle
        gutter: 22

        Column {
            width: side.width - 44
            spacing: 9

            Item {
                width: parent.width
                height: poster.height + 8

                PreviewPoster {
                    id: poster
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: Math.round(Math.max(130, Math.min(0.4 * side.height, 264)))
                    preview: side.preview
                    pictureWidth: 260
                }
            }
            PreviewHeading {
                width: parent.width
                name: side.preview.item.cardTitle
                lines: 2
                logo: side.info.logo
                logoSize: Qt.size(width, 44)
            }
            Row {
                width: parent.width
                visible: side.preview.rating !== "" || side.preview.facts !== ""
                spacing: 10

                Rectangle {
                    width: rating.x + rating.width + 9
                    height: rating.height + 6
                    visible: side.preview.rating !== ""
                    radius: 8
                    color: C.alpha(C.gold, 0.14)
                    border.color: C.alpha(C.gold, 0.4)

                    Icon { x: 7; anchors.verticalCenter: parent.verticalCenter; name: "star-fill"; size: 15; color: C.gold }
                    TText { id: rating; x: 25; y: 3; text: side.preview.rating; size: 14; weight: 700; color: C.gold }
                }
                TText { width: parent.width - x; topPadding: 3; text: side.preview.facts; size: 14; lines: 2; color: C.muted }
            }
            TText {
                width: parent.width
                visible: text !== ""
                text: side.preview.genre
                size: 14
                weight: 500
                color: C.accent2
            }
            PreviewPlot { width: parent.width; preview: side.preview; maxLines: 6; autoScroll: side.active }
        }
    }
}
