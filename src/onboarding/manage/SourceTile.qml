import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// One `SourceRow`: pressing it makes the source current; its actions stand at its right, in a
/// narrow window below it.
FocusRegion {
    id: tile

    required property SourceManager manager
    required property string sourceId
    required property string name
    required property string kind
    required property bool isCurrent
    required property bool offersImport

    readonly property bool narrow: Responsive.isPhone

    height: face.height + (narrow ? actions.height + Ui.px(30) : 0)

    Rectangle {
        anchors.fill: parent
        radius: 14
        color: tile.isCurrent ? C.over(C.alpha(C.accent, 0.1), C.surface) : C.surface
        border.color: tile.isCurrent ? C.alpha(C.accent, 0.45) : C.border
    }

    TFocus {
        id: face
        width: tile.narrow ? tile.width : actions.x - 12
        height: Math.max(words.height, Ui.px(80)) + 28
        radius: 14
        label: tile.name
        autofocus: tile.isCurrent
        onTapped: tile.manager.select(tile.sourceId)

        Icon {
            x: 22
            anchors.verticalCenter: parent.verticalCenter
            name: tile.isCurrent ? "radio_button_checked" : "radio_button_unchecked"
            size: 24
            color: tile.isCurrent ? C.accent : C.muted
        }
        Column {
            id: words
            x: 66
            width: parent.width - x - 16
            anchors.verticalCenter: parent.verticalCenter
            spacing: 3

            Row {
                spacing: 12

                TText {
                    id: title
                    width: Math.min(implicitWidth, words.width - kindLabel.width - 12)
                    text: tile.name
                    size: 19
                    weight: 700
                }
                TText {
                    id: kindLabel
                    anchors.baseline: title.baseline
                    text: tile.kind
                    size: 13
                    weight: 600
                    color: C.muted
                }
            }
            SourceSummary { width: parent.width; sourceId: tile.sourceId }
        }
    }

    Row {
        id: actions
        x: tile.width - width - 16
        y: tile.narrow ? face.height : (tile.height - height) / 2
        spacing: 8

        Action {
            visible: tile.offersImport
            icon: "download"
            label: I18n.l("Importer favoris & reprises vers la source active",
                          "Import favorites & resume points into the active source")
            onTapped: tile.manager.importFrom(tile.sourceId)
        }
        Action {
            icon: "monitor_heart"
            label: I18n.l("Santé sur 30 jours", "30-day health")
            onTapped: tile.manager.showHealth(tile.sourceId)
        }
        Action {
            icon: "speed"
            label: I18n.l("Tester cette source", "Test this source")
            onTapped: tile.manager.diagnose(tile.sourceId)
        }
        Action {
            icon: "delete"
            label: I18n.l("Supprimer la source", "Remove source")
            color: highlighted ? C.danger : C.muted
            onTapped: tile.manager.confirmRemove(tile.sourceId)
        }
    }

    // A remote control gets no tooltips: the focused action says its name below itself.
    component Action: IconButton {
        id: action

        tooltip: ""

        TText {
            x: Math.min((action.width - width) / 2, action.parent.width - action.x - width)
            y: action.height + 5
            visible: action.highlighted
            text: action.label
            size: 12
            weight: 600
        }
    }
}
