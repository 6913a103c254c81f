/*
 * Carries out what a continue card offers: play on, open the page, send to the TV, change the
 * heart or remove the entry. Resuming passes the age gate, then finds something to play, then
 * switches the source, and tells `Resumed` once the player or page has closed. The entry travels
 * by value through these steps, as they wait on dialogs and lookups.
 */
#include "resume/resume.h"

#include "base/endpoints.h"
#include "cards/card_actions.h"
#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "cards/page_sources.h"
#include "catalog/catalog_db.h"
#include "downloads/offline.h"
#include "media/kept_title.h"
#include "media/quality.h"
#include "playback/open_player.h"
#include "profiles/age_gate.h"
#include "rooms/room_dialogs.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"
#include "ui/theme/responsive.h"

namespace {

QString sourceOf(const WatchEntry& entry) {
  return entry.sourceId.isEmpty() ? Store::get().sources().currentId() : entry.sourceId;
}

/// What its id means today, in the source that has it.
QCoro::Task<std::optional<VariantGroup>> cardUnderIdOf(WatchEntry entry) {
  const MediaItem title = titleOf(entry);
  // Unrestricted, because this lookup must also find a title that the age gate will then refuse.
  return CatalogDb::groupOf(sourceOf(entry), Audience::unrestricted(), title.id, title.kind);
}

/// It may have been begun before the profile got its limit, and what is judged is what would play.
QCoro::Task<bool> passesAgeGate(WatchEntry entry) {
  if (AgeGate::limit() == 0) co_return true;
  MediaItem title = titleOf(entry);
  const auto card = co_await cardUnderIdOf(entry);
  // The id may belong to another film today. The card is judged when the years allow it to be the
  // same title; otherwise the history's own title is.
  if (card && Quality::mayBeOfOneYear(*card, title)) title = card->item;
  const auto age = co_await runWithSpinner(AgeGate::certificationOf(title, {}));
  if (age.cancelled) co_return false;
  co_return co_await AgeGate::allow(title, *age.value, sourceOf(entry));
}

QCoro::Task<> sendToTvIfAllowed(WatchEntry entry) {
  if (co_await passesAgeGate(entry)) co_await resumeOnTv(entry);
}

/// The heart of a series belongs to all its versions, which its history doesn't know.
QCoro::Task<> learnVersions(WatchEntry entry, std::shared_ptr<MediaItem> title) {
  // The menu is already open and shares `title`. Once the ids are added, refreshMenus() lets it
  // work out the heart again.
  const auto card = co_await cardUnderIdOf(entry);
  if (!card || !KeptTitle::isStill(*card, *title)) co_return;
  title->raw.setText("_ids", card->item.raw.text("_ids"));
  refreshMenus();
}

/// None when the user has called it off.
QCoro::Task<std::optional<PlayRequest>> requestToResume(Source source, WatchEntry entry) {
  // A stored file comes first, since it needs neither an address nor the provider.
  if (auto stored = offlineRequest(entry.id, source.id)) co_return stored;
  MediaItem watched = itemOf(entry);
  // Asks for the version that was watched, which may have another id than the card.
  if (!entry.versionId.isEmpty()) watched.id = entry.versionId;
  std::optional<PlayRequest> request = playRequestAt(entry.url, source, watched);
  // A portal's links are made for one play. None is known where the title has another id by now.
  if (source.linksWorkOnce() || entry.url.isEmpty())
    request = (co_await runWithSpinner(playRequestFor(source, watched))).value;
  if (!request) co_return std::nullopt;
  // The history's item goes back in, as `watched` may carry the version's id; the version is named
  // separately.
  request->item = itemOf(entry);
  request->versionId = entry.versionId;
  request->versionName = entry.versionName;
  co_return request;
}

} // namespace

QCoro::Task<> resumeEntry(WatchEntry entry) {
  const Source* const known = Store::get().sources().byId(sourceOf(entry));
  if (!known) co_return showToast(PageSources::goneText());
  // A copy, because the store's list of sources may change during the waits below.
  const Source source = *known;
  if (!co_await passesAgeGate(entry)) co_return;
  auto request = co_await requestToResume(source, entry);
  // The source is switched last, so a refused age check or a cancelled request leaves the current
  // one in place.
  if (!request || !switchToSource(source.id)) co_return;
  if (request->hasStream()) {
    request->title = entry.title;
    // The fraction is cut off: 754.9 seconds starts at 754.
    request->startSeconds = int(entry.positionSeconds);
    co_await openPlayer(*request);
  } else {
    co_await openEntry(entry);
  }
  // The early returns above opened nothing that could close, so they don't get here.
  emit Resumed::get().returned(entry);
}

QCoro::Task<> openEntry(WatchEntry entry) {
  return openTitle({.item = titleOf(entry), .sourceId = entry.sourceId});
}

namespace {

// Runs again at each refresh of the menu, so the heart is read from the store anew and not
// remembered.
Menu continueMenu(const WatchEntry& entry, const MediaItem& title) {
  MenuRows rows{{{.icon = "play_arrow-fill", .text = I18n::l("Reprendre", "Resume")},
                 [entry] { return resumeEntry(entry); }},
                {{.icon = "info", .text = I18n::l("Voir la fiche", "View details")},
                 [entry] { return openEntry(entry); }}};
  if (Responsive::isPhone() && Endpoints::get().hasBackend())
    rows.push_back({{.icon = "tv", .text = I18n::l("Reprendre sur la TV", "Resume on the TV")},
                    [entry] { return sendToTvIfAllowed(entry); }});
  // Favourites are asked and toggled without naming a source, so an entry of another source gets
  // no heart row.
  if (!isOtherSource(entry.sourceId))
    rows.push_back({favoriteRow(Store::get().favorites().contains(title)),
                    [title] { Store::get().favorites().toggle(title); }});
  rows.push_back(
      {{.icon = "close",
        .text = I18n::l("Retirer de « Reprendre »", "Remove from Continue watching"),
        .danger = true},
       [entry] { Store::get().history().remove(entry.id, entry.kind, entry.sourceId); }});
  return {.title = titleText(entry), .rows = rows};
}

} // namespace

void showContinueActions(const WatchEntry& entry) {
  const auto title = std::make_shared<MediaItem>(titleOf(entry));
  // The lambda holds the shared title, not a copy of it, so that learnVersions() can still add to
  // it while the menu is open.
  detach(openMenu([=] { return continueMenu(entry, *title); }));
  if (entry.kind == MediaKind::series) detach(learnVersions(entry, title));
}

ImmersiveSubject continueSubject(const WatchEntry& entry) {
  QStringList label{entry.upNext ? I18n::l("ÉPISODE SUIVANT", "NEXT EPISODE")
                                 : I18n::l("REPRENDRE", "CONTINUE"),
                    episodeLabel(entry)};
  // A film may have no episode label; an empty part would leave a separator with nothing behind
  // it.
  label.removeAll(QString());
  return {.item = titleOf(entry),
          .onPlay = [entry] { detach(resumeEntry(entry)); },
          .onOpen = [entry] { detach(openEntry(entry)); },
          .label = label.join(u"  ·  "),
          .subtitle = minutesLeftText(minutesLeft(entry)),
          .sourceId = isOtherSource(entry.sourceId) ? entry.sourceId : QString()};
}

QString minutesLeftText(int minutes) {
  return minutes < 1 ? QString() : I18n::l("Il te reste %1 min", "%1 min left").arg(minutes);
}

Resumed& Resumed::get() {
  static Resumed resumed;
  return resumed;
}
