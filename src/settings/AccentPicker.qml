import QtQuick
import Tavlo.Ui
import Tavlo.Settings

/// The page "accent_picker": the colour wheel, laid out in a few tones.
DialogPage {
    id: page

    title: I18n.l("Couleur personnalisée", "Custom colour")
    cardWidth: 704

    PaletteChoice { id: choice }

    Grid {
        id: wheel

        columns: page.innerWidth >= 12 * 54 ? 12 : page.innerWidth >= 6 * 54 ? 6 : 4

        Repeater {
            model: choice.accents

            Swatch {
                required property string modelData
                required property int index

                width: page.innerWidth / wheel.columns
                label: modelData
                colors: [modelData, modelData]
                chosen: choice.current === "custom" && modelData === choice.accent
                autofocus: index === Math.max(0, choice.accents.indexOf(choice.accent))
                onTapped: {
                    choice.chooseAccent(modelData)
                    page.close()
                }
            }
        }
    }
}
