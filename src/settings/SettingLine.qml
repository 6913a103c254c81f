import QtQuick
import Tavlo.Account
import Tavlo.Onboarding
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

    sourceComponent: ({ palettes: palettes, source: summary, switch: toggle, account: account, beta: beta })[kind] ?? plain

    Component {
        id: palettes
        PaletteRow {}
    }
    Component {
        id: account
        AccountTile {}
    }
    Component {
        id: beta
        BetaRequestTile {}
    }
    Component {
        id: summary
        SourceSummary { sourceId: line.value; size: 15; leftPadding: 20; bottomPadding: 6 }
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
