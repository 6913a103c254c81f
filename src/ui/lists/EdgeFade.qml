import QtQuick

/// The layer effect that fades a list out at its bottom, and at its top once it is scrolled.
ShaderEffect {
    property var view

    readonly property real _above: view.contentY - view.originY + view.topMargin
    readonly property real _below: view.originY + view.contentHeight + view.bottomMargin
                                   - view.contentY - view.height
    /// The mouse has left the current row behind: what is at the top now is cut anywhere.
    readonly property bool _scrolledAway: !!view.currentItem
                                          && view.currentItem.y + view.currentItem.height < view.contentY
    readonly property real fadeTop: _share(Math.min(_scrolledAway ? Math.max(view.clearBefore, view.fade)
                                                                  : view.clearBefore, _above))
    readonly property real fadeBottom: _share(Math.min(view.fade, _below))

    function _share(length: real): real {
        return Math.max(length, 0.01) / Math.max(view.height, 1)
    }

    fragmentShader: "qrc:/shaders/edge_fade.frag.qsb"
}
