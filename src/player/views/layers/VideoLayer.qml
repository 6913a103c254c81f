import QtQuick
import Tavlo.Playback
import Tavlo.Player

/// The picture in the chosen shape.
Item {
    id: shape

    required property PlayerSession session

    readonly property int _mode: session.pictureMode
    readonly property bool _wide: _mode === PlayerSession.Wide

    PlaybackVideo {
        anchors.centerIn: parent
        width: shape._wide ? Math.min(shape.width, shape.height * 16 / 9) : shape.width
        height: shape._wide ? width * 9 / 16 : shape.height
        engine: shape.session.playback.engine
        fit: shape._mode === PlayerSession.Fit ? PlaybackVideo.Contain
           : shape._mode === PlayerSession.Stretch ? PlaybackVideo.Fill : PlaybackVideo.Cover
    }
}
