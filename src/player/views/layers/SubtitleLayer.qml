import QtQuick
import Tavlo.Playback
import Tavlo.Player

/// The current subtitle, in the household's style.
Item {
    id: subtitles

    required property Playback playback
    /// It stays at least this far from the bottom.
    property real lift: 0

    /// How much of the lower end two lines take.
    readonly property real linesHeight: _bottom + 2 * 1.3 * _size * style.look.scale + 12

    // In the small window it shrinks with the picture.
    readonly property real _share: Math.min(1, height / 540)
    readonly property real _size: 32 * _share
    readonly property real _bottom: Math.max(style.bottom * _share, lift)

    SubtitleStyle { id: style }

    SubtitleText {
        x: 24
        y: parent.height - height - subtitles._bottom
        width: parent.width - 48
        text: subtitles.playback.engine.subtitleText
        look: style.look
        baseSize: subtitles._size
    }
}
