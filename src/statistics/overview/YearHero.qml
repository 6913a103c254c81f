import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// This year's totals; the way to the recap.
TFocus {
    id: hero

    required property Statistics statistics

    label: I18n.l("Ton année %1", "Your year %1").arg(statistics.year)
    radius: 18
    focusScale: 1.01

    Shade {
        anchors.fill: parent
        radius: hero.radius
        from: Qt.point(0, 0)
        to: Qt.point(1, 1)
        colors: [C.over(C.alpha(C.accent, hero.highlighted ? 0.38 : 0.24), C.card), C.over(C.alpha(C.accent, 0.08), C.card)]
    }
    Rectangle { anchors.fill: parent; radius: hero.radius; color: "transparent"; border.color: C.alpha(C.accent, 0.4) }
    TText { id: heading; x: 20; y: 14; text: hero.label; size: 18; weight: 700 }
    Row {
        anchors.right: parent.right
        anchors.rightMargin: 14
        anchors.verticalCenter: heading.verticalCenter
        visible: x > heading.x + heading.width
        spacing: 2

        TText { text: I18n.l("Voir mon Wrapped", "See my Wrapped"); size: 15; weight: 700; color: C.accent3 }
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "play_arrow-fill"; size: 18; color: C.accent3 }
    }
    Row {
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        anchors.verticalCenterOffset: night.text ? 0 : 12
        spacing: Math.min(64, hero.width / 9)

        Repeater {
            model: hero.statistics.yearFigures
            BigNumber { captionInk: C.body }
        }
    }
    TText { id: night; x: 20; y: hero.height - height - 14; text: hero.statistics.recordNight; size: 15; color: C.body }
}
