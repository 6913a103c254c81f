/*
 * Holds the part of a list's state that doesn't depend on its row type.
 */
#include "sports/section/listing.h"

#include "ui/texts/i18n.h"

QString ListingState::trouble() const {
  if (!_failure) return {};
  if (isKeyRefused())
    return I18n::l("TheSportsDB refuse cette clé.", "TheSportsDB refuses this key.");
  return I18n::l("TheSportsDB ne répond pas pour le moment.",
                 "TheSportsDB isn't answering right now.");
}

// Without a `failure` the earlier one is wiped, so a new load also clears old trouble.
void ListingState::enter(bool loading, std::optional<Failure::Kind> failure) {
  _loading = loading;
  _failure = failure;
  emit changed();
}
