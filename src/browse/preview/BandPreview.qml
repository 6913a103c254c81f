import QtQuick
import Tavlo.Ui
import Tavlo.Backdrop
import Tavlo.Browse

/// The title in preview, as a band above the rows.
Item {
    id: band

    required property TitlePreview preview
    required property TitleInfo info
    property bool active: false

    height: 150

    PreviewPoster { id: poster; height: band.height; preview: band.preview; pictureWidth: 160 }

    Column {
        x: poster.width + 18
        width: Math.min(band.width - x, Ui.px(860))
        spacing: 6

        PreviewHeading {
            width: parent.width
            height: 30
            name: band.preview.item.cardTitle
            logo: band.info.logo
            logoSize: Qt.size(260, 30)
        }
        Row {
            width: parent.width
            spacing: 4

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: rating.visible
                name: "star-fill"
                size: 16
                color: C.gold
            }
            TText {
                id: rating
                visible: band.preview.rating !== ""
                rightPadding: 8
                text: band.preview.rating + "/10"
                size: 14
                weight: 700
                color: C.gold
            }
            TText {
                width: parent.width - x
                text: band.preview.facts + (band.preview.facts && band.preview.genre ? "  ·  " : "")
                      + band.preview.genre
                size: 14
                color: C.muted
            }
        }
        PreviewPlot {
            width: parent.width
            preview: band.preview
            maxLines: Ui.textScale > 1.1 ? 2 : 3
            autoScroll: band.active
        }
    }
}
