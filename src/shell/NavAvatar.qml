import QtQuick
import Tavlo.Artwork
import Tavlo.Shell

/// The picture of the current profile.
ProfileAvatar {
    required property NavBar bar

    avatar: bar.profile.avatar
    name: bar.profile.name
    icon: bar.profile.icon
    color: bar.profile.color
}
