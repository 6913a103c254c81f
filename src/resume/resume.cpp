#include "resume/resume.h"

#include "base/endpoints.h"
#include "cards/card_actions.h"
#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "downloads/offline.h"
#include "playback/open_player.h"
#include "profiles/age_gate.h"
#include "rooms/room_dialogs.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"
#include "ui/theme/responsive.h"

namespace {

/// It may have been begun before the profile got its limit.
QCoro::Task<bool> passesAgeGate(MediaItem title) {
  if (AgeGate::limit() == 0) co_return true;
  const auto age = co_await runWithSpinner(AgeGate::certificationOf(title, {}));
  if (age.cancelled) co_return false;
  co_return co_await AgeGate::allow(title, *age.value);
}

QCoro::Task<> sendToTvIfAllowed(WatchEntry entry) {
  if (co_await passesAgeGate(titleOf(entry))) co_await resumeOnTv(entry);
}

/// None when the user has called it off.
QCoro::Task<std::optional<PlayRequest>> requestToResume(Source source, WatchEntry entry) {
  if (auto stored = offlineRequest(entry.id, source.id)) co_return stored;
  MediaItem watched = itemOf(entry);
  if (!entry.versionId.isEmpty()) watched.id = entry.versionId;
  const auto underItsCard = [&entry](PlayRequest request) {
    request.item = itemOf(entry);
    request.versionId = entry.versionId;
    return request;
  };
  const PlayRequest asKept = underItsCard(playRequestAt(entry.url, source, watched));
  if (co_await Catalog(source).stillPlays(entry.url)) co_return asKept;
  const auto asked = co_await runWithSpinner(playRequestFor(source, watched));
  if (!asked.value) co_return std::nullopt;
  if (asked.value->hasStream() || source.linksWorkOnce()) co_return underItsCard(*asked.value);
  co_return asKept; // its provider may be there though the playlist isn't
}

} // namespace

QCoro::Task<> resumeEntry(WatchEntry entry) {
  if (!switchToSource(entry.sourceId) || !co_await passesAgeGate(titleOf(entry)) ||
      !Store::get().sources().current())
    co_return;
  auto request = co_await requestToResume(*Store::get().sources().current(), entry);
  if (!request) co_return;
  if (request->hasStream()) {
    request->title = entry.title;
    request->startSeconds = int(entry.positionSeconds);
    co_await openPlayer(*request);
  } else {
    co_await openEntry(entry);
  }
  emit Resumed::get().returned(entry);
}

QCoro::Task<> openEntry(WatchEntry entry) {
  return openTitle({.item = titleOf(entry), .sourceId = entry.sourceId});
}

void showContinueActions(const WatchEntry& entry) {
  MenuRows rows{{{.icon = "play_arrow-fill", .text = I18n::l("Reprendre", "Resume")},
                 [entry] { return resumeEntry(entry); }},
                {{.icon = "info", .text = I18n::l("Voir la fiche", "View details")},
                 [entry] { return openEntry(entry); }}};
  if (Responsive::isPhone() && Endpoints::get().hasBackend())
    rows.push_back({{.icon = "tv", .text = I18n::l("Reprendre sur la TV", "Resume on the TV")},
                    [entry] { return sendToTvIfAllowed(entry); }});
  if (!isOtherSource(entry.sourceId))
    rows.push_back({favoriteRow(Store::get().favorites().contains(titleOf(entry))),
                    [entry] { Store::get().favorites().toggle(titleOf(entry)); }});
  rows.push_back(
      {{.icon = "close",
        .text = I18n::l("Retirer de « Reprendre »", "Remove from Continue watching"),
        .danger = true},
       [entry] { Store::get().history().remove(entry.id, entry.kind, entry.sourceId); }});
  detach(openMenu(Menu{.title = titleText(entry), .rows = rows}));
}

ImmersiveSubject continueSubject(const WatchEntry& entry) {
  QStringList label{entry.upNext ? I18n::l("ÉPISODE SUIVANT", "NEXT EPISODE")
                                 : I18n::l("REPRENDRE", "CONTINUE"),
                    episodeLabel(entry)};
  label.removeAll(QString());
  return {.item = titleOf(entry),
          .onPlay = [entry] { detach(resumeEntry(entry)); },
          .onOpen = [entry] { detach(openEntry(entry)); },
          .label = label.join(u"  ·  "),
          .subtitle = minutesLeftText(minutesLeft(entry))};
}

QString minutesLeftText(int minutes) {
  return minutes < 1 ? QString() : I18n::l("Il te reste %1 min", "%1 min left").arg(minutes);
}

Resumed& Resumed::get() {
  static Resumed resumed;
  return resumed;
}
