import QtQuick
import Tavlo.Cards
import Tavlo.Ui

/// The poster of a title: its cover, else one that is looked up, else `fallbackUrl`, else its
/// plate. A skeleton stands there while it loads. Give it `pictureWidth` and `radius`.
NetImage {
    id: poster

    /// A `MediaItem`.
    property alias item: address.item
    property alias fallbackUrl: address.fallback

    url: address.url
    placeholder: Skeleton { radius: poster.radius }
    fallback: TitlePlate { name: address.item.cardTitle; icon: address.icon; radius: poster.radius }
    onLoadFailed: (failed, mayReturn) => address.noteFailed(failed, mayReturn)

    PosterAddress { id: address }
}
