import QtQuick
import Tavlo.Settings
import Tavlo.Ui

/// The page "release_notes".
HelpPage {
    id: page

    title: I18n.l("Notes de version", "Release notes")
    onlyText: all.releases.count > 0

    ReleaseNotes { id: all }

    Repeater {
        model: all.releases

        HelpCard {
            id: release

            required property string version
            required property string date
            required property var notes

            width: parent?.width ?? 0

            TText {
                width: parent?.width ?? 0
                text: "Tavlo " + release.version
                size: 20
                weight: 700

                TText {
                    anchors { right: parent.right; baseline: parent.baseline }
                    text: release.date
                    color: C.muted
                }
            }
            Repeater {
                model: release.notes

                TText {
                    required property string modelData

                    width: parent?.width ?? 0
                    leftPadding: 20
                    text: modelData
                    size: 16
                    lines: 0

                    TText { text: "•"; size: 16; color: C.accent3 }
                }
            }
        }
    }
    Item {
        width: parent.width
        height: page.height * 0.6
        visible: all.releases.count === 0

        Spinner { anchors.centerIn: parent; visible: all.loading }
        FailedState {
            anchors.centerIn: parent
            visible: !all.loading
            title: I18n.l("Les notes de version ne sont pas disponibles pour le moment.",
                          "The release notes aren't available right now.")
            onRetried: all.load()
        }
    }
}
