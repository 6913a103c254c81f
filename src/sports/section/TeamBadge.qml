import QtQuick
import Tavlo.Ui

/// A team's badge, or a plain shield.
NetImage {
    id: badge

    property real size: 44

    anchors.verticalCenter: parent.verticalCenter
    width: size
    height: size
    whole: true
    placeholder: Item {}
    fallback: Icon { name: "shield"; size: badge.size; color: C.ink(0.25) }
}
