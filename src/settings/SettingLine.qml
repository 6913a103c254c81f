import QtQuick
import Tavlo.Ui
import Tavlo.Settings

/// Shows a `SettingRow` as the control of its kind.
Loader {
    id: line

    required property string key
    required property string kind
    required property string text
    required property string subtitle
    required property string value
    required property bool checked

    signal activated()

    sourceComponent: kind === "palettes" ? palettes : kind === "switch" ? toggle : plain

    Component {
        id: palettes
        PaletteRow {}
    }
    Component {
        id: toggle
        SwitchRow { text: line.text; subtitle: line.subtitle; checked: line.checked; onToggled: line.activated() }
    }
    Component {
        id: plain
        ListRow {
            text: line.text
            subtitle: line.subtitle
            value: line.value
            heading: line.kind === "heading"
            info: line.kind === "info"
            opens: line.kind === "opens"
            onTapped: line.activated()
        }
    }
}
