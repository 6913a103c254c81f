import QtQuick
import Tavlo.Ui
import Tavlo.Cards
import Tavlo.Browse

/// The poster of the title in preview, in the glow of its own colour.
Item {
    id: root

    required property TitlePreview preview
    property alias pictureWidth: poster.pictureWidth
    property color tint: preview.tint.a > 0 ? preview.tint : C.accent

    width: Math.round(height * 2 / 3)

    Behavior on tint { ColorAnimation { duration: Perf.anim(500) } }

    Glow { anchors.fill: parent; radius: 8; blur: root.height / 6; color: C.alpha(root.tint, 0.4) }
    AutoPoster { id: poster; anchors.fill: parent; item: root.preview.item; radius: 8 }
}
