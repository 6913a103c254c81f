import QtQuick
import Tavlo.Ui

/// Appears when a list is scrolled far, and brings list and focus back to its top.
TFocus {
    id: button

    required property ListView view

    readonly property bool _shown: !!view && view.contentY - view.originY > 600
    property real _size: _shown ? 1 : 0

    width: 50
    height: 50
    visible: _size > 0
    enabled: _shown
    radius: 25
    focusScale: 1.06
    label: I18n.l("Revenir en haut", "Back to top")
    transform: Scale { origin.x: 25; origin.y: 25; xScale: button._size; yScale: button._size }
    onTapped: {
        // The focus goes first, which puts the list at its top; the eye follows from where it was.
        const from = view.contentY
        view.currentIndex = 0
        view.positionViewAtBeginning()
        FocusNav.give(view)
        if (Perf.reduced)
            return
        FocusNav.letScroll(view)
        climb.from = from
        climb.to = view.originY - view.topMargin
        climb.restart()
    }

    // Right leads here from the end of a short row, and nothing lies below: the next row does.
    Keys.onDownPressed: {
        view.incrementCurrentIndex()
        FocusNav.give(view)
    }

    Behavior on _size { NumberAnimation { duration: Perf.anim(200); easing.type: Easing.OutBack } }

    NumberAnimation {
        id: climb
        target: button.view
        property: "contentY"
        duration: 450
        easing.type: Easing.OutCubic
    }

    Rectangle {
        anchors.fill: parent
        radius: button.radius
        color: C.alpha(C.surface, 0.86)
        border.color: C.ink(0.16)
    }
    Icon { anchors.centerIn: parent; name: "arrow_upward"; size: 26; color: button.highlighted ? C.accent : C.text }
}
