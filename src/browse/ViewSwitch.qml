import QtQuick
import Tavlo.Ui

/// One of several views in the same place: it fades in and rises a little when it is `shown`.
Item {
    id: view

    required property bool shown
    property real _arrived: shown ? 1 : 0

    visible: shown
    opacity: _arrived
    transform: Translate { y: 0.02 * view.height * (1 - view._arrived) }

    Behavior on _arrived {
        enabled: !Perf.reduced
        NumberAnimation { duration: 260; easing.type: Easing.OutCubic }
    }
}
