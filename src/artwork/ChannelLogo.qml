import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// A channel's logo, shown whole. One that fails gives way to the next, at last to the monogram.
NetImage {
    id: logo

    // The channel's fields of these names.
    property string name
    property string cover

    /// Of the monogram.
    property real textSize: 14
    property int failures: 0

    whole: true
    url: {
        void failures // each one makes it ask again
        return ChannelLogos.candidate(name, cover)
    }

    // A blurred preview would shine through a transparent logo. One that was only guessed may never
    // come.
    placeholder: url === cover ? nothing : fallback
    fallback: ChannelMonogram { name: logo.name; textSize: logo.textSize; radius: logo.radius }

    onLoadFailed: (address, mayReturn) => {
        ChannelLogos.noteFailed(address, mayReturn)
        ++failures
    }

    Component { id: nothing; Item {} }
}
