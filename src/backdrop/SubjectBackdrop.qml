import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// The backdrop of whatever title an `ImmersiveFocus` shows. It fades away while there is none.
Item {
    id: root

    property ImmersiveFocus scope
    /// Nothing below it can be seen.
    readonly property bool covers: opacity === 1

    readonly property bool _wanted: !!scope && scope.hasSubject

    opacity: _wanted ? 1 : 0
    visible: opacity > 0
    Behavior on opacity {
        enabled: !!root.parent && root.parent.visible
        NumberAnimation { duration: Perf.reduced ? 320 : 450 }
    }

    // It keeps the last title while it fades.
    TitleInfo { id: info; keepStale: true }
    Binding {
        target: info
        property: "item"
        value: root.scope?.item
        when: !!root.scope && root.scope.hasSubject
        restoreMode: Binding.RestoreNone
    }

    Loader {
        anchors.fill: parent
        active: root.opacity > 0
        sourceComponent: ImmersiveBackdrop {
            url: info.backdrop
            cover: info.about.cover
            name: info.about.cardTitle
        }
    }
}
