import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The movie database's rating, age, running time and genres.
Flow {
    id: chips

    required property TitleFacts facts

    visible: facts.rating !== "" || facts.age !== "" || facts.traits.length > 0
    spacing: 8

    FactChip {
        visible: text !== ""
        icon: "star-fill"
        text: chips.facts.rating
        weight: 700
        ink: C.gold
        color: C.over(C.alpha(C.gold, 0.12), C.surface)
        border.color: C.alpha(C.gold, 0.5)
    }
    FactChip { visible: text !== ""; text: chips.facts.age; weight: 700 }
    Repeater {
        model: chips.facts.traits

        FactChip {
            required property string modelData

            text: modelData
        }
    }
}
