import QtQuick

/// Shows `content` through `delegate`, and fades to a new one whenever `key` changes. The delegate
/// has a `required property var content` and places itself.
Item {
    id: fader

    property string key
    property var content
    property Component delegate
    property int duration: 320
    /// The new one covers the old one, which therefore needn't fade.
    property bool opaque: false
    /// The old one goes before the new one comes: of texts that lie over each other, none can be read.
    property bool apart: false
    /// Nothing changes meanwhile.
    property bool held: false

    property string _shownKey
    property var _shown: null
    property var _leaving: null
    property real _progress: 1

    function _update() {
        if (held && _shown)
            return
        if (_shown && key === _shownKey) {
            _shown.content = content
            return
        }
        fade.complete()
        _leaving = _shown
        _shownKey = key
        _shown = delegate.createObject(fader, { content: content })
        if (_leaving && duration > 0 && visible) {
            _progress = 0
            fade.start()
        } else {
            _dropLeaving()
        }
    }

    function _dropLeaving() {
        if (!_leaving)
            return
        _leaving.visible = false
        _leaving.destroy()
        _leaving = null
    }

    // Later, so that all that changes together is one change.
    onKeyChanged: Qt.callLater(_update)
    onContentChanged: Qt.callLater(_update)
    onHeldChanged: Qt.callLater(_update)
    Component.onCompleted: _update()

    on_ProgressChanged: {
        _shown.opacity = apart ? Math.max(0, 2 * _progress - 1) : _progress
        if (_progress === 1)
            _dropLeaving()
        else if (_leaving && !opaque)
            _leaving.opacity = apart ? Math.max(0, 1 - 2 * _progress) : 1 - _progress
    }

    NumberAnimation {
        id: fade
        target: fader
        property: "_progress"
        to: 1
        duration: fader.duration
    }
}
