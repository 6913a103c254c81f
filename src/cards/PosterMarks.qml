import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// What lies on a poster. A wall has hundreds, so each mark is built only where it shows.
Item {
    id: marks

    /// A `TitleCard`.
    required property var card
    property bool showsHeart: true
    /// The poster is a plate, with the title in its middle.
    property bool onPlate: false

    component Mark: Loader { visible: active }

    Column {
        x: 6
        y: 6
        spacing: 4
        scale: Math.min(1, (marks.width - 2 * x) / Math.max(width, 1))
        transformOrigin: Item.TopLeft

        Mark {
            active: marks.card.sourceLabel !== ""
            sourceComponent: SourceChip { label: marks.card.sourceLabel }
        }
        Mark {
            active: marks.card.isNew
            sourceComponent: GlassBadge { text: I18n.l("NOUVEAU", "NEW"); solid: true }
        }
        Mark {
            active: marks.card.newEpisode
            sourceComponent: NewEpisodeBadge {}
        }
        Mark {
            active: marks.card.quality !== ""
            sourceComponent: GlassBadge { text: marks.card.quality; color: marks.card.qualityColor }
        }
        Mark {
            active: marks.card.language !== ""
            sourceComponent: GlassBadge { text: marks.card.language; color: marks.card.languageColor }
        }
    }

    Mark {
        x: marks.width - 26
        y: 6
        active: marks.showsHeart && marks.card.favorite
        sourceComponent: Icon { name: "favorite"; filled: true; size: 20; color: C.accent }
    }

    Mark {
        x: marks.width - width - 6
        // Above where most posters have their title.
        y: marks.onPlate ? marks.height - height - 6 : Math.round(marks.height * 0.72) - height
        active: marks.card.watched
        sourceComponent: Rectangle {
            width: watched.width + 12
            height: watched.height + 5
            radius: height / 2
            color: "#B8000000"
            border.color: "#E634D399"

            Row {
                id: watched
                anchors.centerIn: parent
                spacing: 2

                TText { text: I18n.l("VU", "WATCHED"); size: 9.5; weight: 800; color: "#6EE7B7" }
                Icon { anchors.verticalCenter: parent.verticalCenter; name: "check"; size: 12; color: "#6EE7B7" }
            }
        }
    }
}
