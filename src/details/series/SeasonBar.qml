import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The heading of the episodes, and the seasons where there are several.
FocusRegion {
    id: bar

    required property SeriesPage controller
    property real inset

    readonly property bool _hasSeasons: controller.seasons.chips.count > 0

    /// False when there are no seasons to choose from.
    function focusFirst(): bool {
        list.currentIndex = 0
        return _hasSeasons && FocusNav.give(list)
    }

    implicitHeight: _hasSeasons ? list.y + list.height + 14 : list.y

    TText { id: heading; x: bar.inset; y: 20; text: I18n.l("Épisodes", "Episodes"); size: 19; weight: 700 }
    TList {
        id: list

        y: heading.y + heading.height + 10
        width: bar.width
        height: Ui.px(20) + 20
        visible: bar._hasSeasons
        orientation: ListView.Horizontal
        gutter: bar.inset
        spacing: 10
        model: bar.controller.seasons.chips
        delegate: SeasonPill {
            required property int number
            required selected

            text: I18n.l("Saison %1", "Season %1").arg(number)
            onTapped: bar.controller.seasons.pick(number)
        }
        footer: Item {
            width: bar.controller.offersRecap ? recap.x + recap.width : 0
            height: list.height

            SeasonPill {
                id: recap

                x: 10
                visible: bar.controller.offersRecap
                text: I18n.l("Recap IA", "AI recap")
                ink: highlighted ? C.accent3 : C.accent2
                onTapped: bar.controller.showRecap()
            }
        }
    }
}
