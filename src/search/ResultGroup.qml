import QtQuick
import Tavlo.Cards

/// One kind of results, in a `Flow`: as wide as its cards, so that short groups share a line, while
/// a long one has its own and runs off the edge.
CardStrip {
    id: group

    /// Of a delegate.
    required property real cardWidth
    /// A new question begins at its first card.
    required property string query

    readonly property real _wanted: inset + model.count * (cardWidth + spacing) - spacing - 2 * overhang + 20
    readonly property bool _fits: _wanted <= parent.width
    property bool _isNew: false

    width: _fits ? _wanted : parent.width
    visible: model.count > 0
    note: model.count
    glides: false
    titleGap: overhang > 0 ? 0 : 10
    bottomGap: overhang > 0 ? 10 : 20
    list.rightMargin: _fits ? 0 : inset
    list.clearAfter: _fits ? 0 : inset + 40
    onQueryChanged: _isNew = true

    Connections {
        target: group.list
        function onActiveFocusChanged() { group._isNew = false }
    }
    Connections {
        target: group.model
        function onShown() { if (group._isNew) group.rewind() }
    }
}
