import QtQuick
import Tavlo.Playback
import Tavlo.Player

/// The current subtitle, in the household's style.
Item {
    id: subtitles

    required property Playback playback
    /// It stays at least this far from the bottom.
    property real lift: 0

    // In the small window it shrinks with the picture.
    readonly property real _share: Math.min(1, height / 540)

    SubtitleStyle { id: style }

    SubtitleText {
        x: 24
        y: parent.height - height - Math.max(style.bottom * subtitles._share, subtitles.lift)
        width: parent.width - 48
        text: subtitles.playback.engine.subtitleText
        look: style.look
        baseSize: 32 * subtitles._share
    }
}
