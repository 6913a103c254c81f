import Tavlo.Ui

/// On the card of a series that has got a new episode.
GlassBadge {
    text: I18n.l("Nouvel épisode", "New episode")
    color: C.accent2
    solid: true
}
