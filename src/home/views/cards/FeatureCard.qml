import QtQuick
import Tavlo.Ui

/// A row that is one offer: "surprise", "tonight" or "nostalgia".
TFocus {
    id: card

    /// A `HomeTile`.
    required property var tile
    property string form
    /// The width of the row.
    property real room

    readonly property bool _isSurprise: form === "surprise"
    readonly property bool _isTonight: form === "tonight"

    width: _isSurprise ? Math.min(Ui.px(460), room) : room
    height: words.height + (_isSurprise ? 40 : 32)
    label: tile.title
    radius: _isSurprise ? 16 : 14
    focusScale: _isSurprise ? 1.03 : 1.02

    Shade {
        readonly property color ground: C.alpha(C.card, card._isSurprise ? 1 : 0.75)
        readonly property real light: card._isTonight ? (card.highlighted ? 0.4 : 0.25)
                                    : !card.highlighted ? 0 : card._isSurprise ? 0.22 : 0.15
        readonly property color lit: C.over(C.alpha(C.accent, light), ground)

        anchors.fill: parent
        radius: card.radius
        colors: [lit, card._isTonight ? ground : lit]
        from: Qt.point(0, 0.5)
        to: Qt.point(1, 0.5)
    }
    Rectangle {
        anchors.fill: parent
        radius: card.radius
        color: "transparent"
        border.color: card._isTonight ? C.accent : C.border
    }

    Icon {
        id: pictogram
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        name: card.tile.icon
        size: card._isSurprise ? 34 : 28
        color: card.highlighted ? C.accent3 : C.accent
    }
    Column {
        id: words

        x: pictogram.x + pictogram.width + 16
        width: card.width - x - (card._isSurprise ? 16 : 56)
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2

        TText { width: words.width; visible: text !== ""; text: card.tile.badge; size: 12.5; color: C.muted }
        TText { width: words.width; text: card.label; size: card._isSurprise ? 19 : 17; weight: 800 }
        TText { width: words.width; visible: text !== ""; text: card.tile.subtitle; size: 13.5; lines: 2; color: C.muted }
    }
    Icon {
        x: card.width - width - 18
        anchors.verticalCenter: parent.verticalCenter
        visible: !card._isSurprise
        name: "chevron_right"
        color: card.highlighted ? C.accent3 : C.muted
    }
}
