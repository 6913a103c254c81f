import QtQuick
import Tavlo.Cards

/// One kind of results, in a `Flow`: as wide as its cards, so that short groups share a line, while
/// a long one has its own and runs off the edge.
CardStrip {
    id: group

    /// Of a delegate.
    required property real cardWidth

    readonly property real _wanted: inset + model.count * (cardWidth + spacing) - spacing - 2 * overhang + 20
    readonly property bool _fits: _wanted <= parent.width

    width: _fits ? _wanted : parent.width
    visible: model.count > 0
    note: model.count
    glides: false
    titleGap: overhang > 0 ? 0 : 10
    bottomGap: overhang > 0 ? 10 : 20
    list.rightMargin: _fits ? 0 : inset
    list.clearAfter: _fits ? 0 : inset + 40
}
