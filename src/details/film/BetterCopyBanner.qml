import QtQuick
import Tavlo.Ui

/// Leads to the same film on another source.
TFocus {
    id: banner

    property string sourceName
    readonly property color _amber: C.isLight ? C.gold : "#FBBF24"

    label: I18n.l("Meilleure qualité sur « %1 » — regarder là-bas →",
                  "Better quality on “%1” — watch there →").arg(sourceName)
    visible: sourceName !== ""
    implicitWidth: words.implicitWidth + 28
    implicitHeight: words.height + 20
    radius: 12
    focusScale: 1.03
    ownLook: true

    Rectangle {
        anchors.fill: parent
        radius: banner.radius
        color: C.alpha(banner._amber, banner.highlighted ? 0.25 : 0.1)
        border { width: banner.highlighted ? 2 : 1; color: banner._amber }
    }
    TText {
        id: words

        anchors.centerIn: parent
        width: banner.width - 28
        text: banner.label
        size: 14
        weight: 700
        color: C.isLight ? C.gold : "#FDE68A"
    }
}
