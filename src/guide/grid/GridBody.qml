import QtQuick
import Tavlo.Guide
import Tavlo.Ui

/// The channels and their programmes. The controller says what is in view and where; this is a
/// Flickable only for the wheel and the finger.
Flickable {
    id: body

    required property EpgGrid grid
    /// Where the time axis begins.
    property int column
    property bool showsCursor
    property bool showsPointer

    // For EdgeFade.
    readonly property real fade: 40
    readonly property real clearBefore: 0

    // Through these, a change of the grid reaches the many blocks only when it concerns them.
    readonly property int _scrollX: grid.scroll.x
    readonly property int _scrollY: grid.scroll.y
    readonly property int _nowX: grid.nowX
    readonly property int _rowHeight: grid.rowHeight

    // Where the mouse is. The cells don't ask by themselves: they move away below it unnoticed.
    readonly property point _pointer: pointer.point.position
    readonly property int _pointedRow: pointer.hovered ? Math.floor((_pointer.y + _scrollY) / _rowHeight) : -1
    readonly property int _pointedX: _pointer.x < column ? -1 : _pointer.x - column + _scrollX

    /// `x` is -1 for the channel's own cell.
    signal clicked(int row, int x)

    /// Puts the cursor where the mouse points.
    function aim() { grid.pointAt(_pointedRow, _pointedX) }

    function _tell() {
        if (moving || wheel.running)
            grid.scroll = Qt.point(contentX, contentY)
    }
    function _follow() {
        if (Math.abs(contentX - grid.scroll.x) < 1 && Math.abs(contentY - grid.scroll.y) < 1)
            return
        cancelFlick()
        contentX = grid.scroll.x
        contentY = grid.scroll.y
    }

    contentWidth: column + grid.axisWidth
    contentHeight: grid.count * grid.rowHeight
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    layer.enabled: !Perf.reduced && GraphicsInfo.api !== GraphicsInfo.Software
    layer.effect: EdgeFade { view: body }

    onContentXChanged: _tell()
    onContentYChanged: _tell()
    Component.onCompleted: _follow()

    WheelSteps { id: wheel; view: body }
    Connections {
        target: body.grid
        function onScrolled() { body._follow() }
    }

    Item {
        parent: body
        y: -body._scrollY

        Repeater {
            model: body.grid.channelRows

            GridChannelRow {
                y: row * height
                width: body.width
                height: body._rowHeight
                column: body.column
                nowX: body._nowX < body._scrollX ? -1 : body._nowX - body._scrollX
                lit: (selected && body.showsCursor)
                     || (body.showsPointer && row === body._pointedRow && body._pointedX < 0)
                onClicked: body.clicked(row, -1)
            }
        }
    }

    Item {
        parent: body
        x: body.column
        z: 1 // the rows draw the line of the present as well
        width: body.width - x
        height: body.height
        clip: true

        Item {
            x: -body._scrollX
            y: -body._scrollY

            Repeater {
                model: body.grid.blocks

                ProgramBlock {
                    x: position
                    y: row * body._rowHeight + 4
                    width: length - 3
                    height: body._rowHeight - 8
                    hidden: Math.max(0, body._scrollX - position)
                    nowX: body._nowX < 0 ? -1 : body._nowX - position
                    lit: (selected && body.showsCursor)
                         || (body.showsPointer && row === body._pointedRow
                             && body._pointedX >= position && body._pointedX < position + length)
                    onClicked: body.clicked(row, position + hidden)
                }
            }
        }
    }

    Item {
        parent: body
        width: body.width
        height: body.height

        HoverHandler { id: pointer }
    }
}
