/*
 * Runs the page of a series: it loads the episodes and the other versions, decides what the main
 * button does, and starts playback, downloads, menus and recaps. Loaded episodes go into the
 * season list, whose `changed` signal leads to `aim()`; this sets `_resume` and `_next`, from
 * which the button's label, its icon, its action and the preloading all follow. Work that waits
 * takes a `stillOpen()` check beforehand and asks it afterwards, because the page may have been
 * closed meanwhile.
 */
#include "details/series/series_page.h"

#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "catalog/provider_info.h"
#include "curation/new_episodes.h"
#include "details/series/episode_actions.h"
#include "details/series/recaps.h"
#include "details/series/season_download.h"
#include "downloads/downloads.h"
#include "lists/add_to_list.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "taste/friends/recommend_sheet.h"
#include "ui/pages/menu.h"
#include "ui/pages/page.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

constexpr Millis addressLimit = 12s;

QString cannotPlayEpisode() {
  return I18n::l("Lecture impossible pour cet épisode — la source ne répond pas.",
                 "Cannot play this episode — the source is not responding.");
}

} // namespace

void SeriesPage::open() {
  // Connected before the first `show()` below, whose `changed` already has to reach `aim()`.
  connect(&_seasons, &SeasonList::changed, this, &SeriesPage::aim);
  connect(&Downloads::get(), &Downloads::changed, this, &SeriesPage::changed);
  NewEpisodes::get().markSeen(item().name);
  facts()->showInfo(item().raw.toJson());
  _seasons.show({item(), {}});
  detach(loadEpisodes());
  if (source()) detach(loadVersions());
}

void SeriesPage::takeDetail(const TmdbDetail& detail) {
  _tmdbId = detail.tmdbId;
  _seasons.setTmdbId(_tmdbId);
  emit changed();
}

QCoro::Task<> SeriesPage::loadEpisodes() {
  _stage = source() ? Loading : Empty;
  emit changed();
  if (!source()) co_return;
  const auto isOpen = stillOpen();
  const Catalog catalog(*source());
  const auto bundle = co_await ProviderInfo::series(*source(), item().id);
  // Many panels list nothing once a subscription has ended.
  const bool hasExpired = (!bundle || bundle->episodes.isEmpty()) &&
                          co_await catalog.lastStanding() == Connection::Expired;
  if (!isOpen()) co_return;

  _reason = hasExpired ? humanError(Failure::Expired) : QString();
  // No answer at all is `Failed`, an answer without episodes is `Empty`. An expired subscription
  // can go with either, and then `_reason` tells of it.
  _stage = !bundle ? Failed : bundle->episodes.isEmpty() ? Empty : Loaded;
  if (bundle && bundle->info.is_object()) facts()->showInfo(bundle->info);
  _seasons.show({item(), bundle ? bundle->episodes : QList<Episode>()});
  const qsizetype count = order().seasons().size();
  facts()->showExtent(
      {I18n::l("Saisons", "Seasons"), count > 0 ? QString::number(count) : QString()});
}

QCoro::Task<> SeriesPage::loadVersions() {
  const auto isOpen = stillOpen();
  const auto versions = co_await versionsOf(*source(), item());
  if (!isOpen()) co_return;
  _versions = versions;
  if (versions.isEmpty()) co_return;
  // The heart belongs to all of them.
  MediaItem series = item();
  series.raw.setText("_ids", versions.first().item.raw.text("_ids"));
  setItem(QVariant::fromValue(series));
  emit changed();
}

// The main button

void SeriesPage::aim() {
  const auto resume = order().latestResume(Store::get().history().entries());
  auto next = _seasons.nextUnseen();
  // With nothing left unseen, the button offers the first episode of the selected season, so it
  // still has something to play.
  if (const QList<Episode> season = _seasons.selected(); !next && !season.isEmpty())
    next = season.first();
  // The list also reports changes that leave the target as it was, such as descriptions that
  // arrive. Comparing first avoids asking the provider for the same address again; the signal is
  // sent in either case, as other properties depend on it.
  if (resume != _resume || next != _next) {
    _resume = resume;
    _next = next;
    detach(wishPreload());
  }
  emit changed();
}

QCoro::Task<> SeriesPage::wishPreload() {
  const auto wanted = _wish.next();
  if (!source() || source()->linksWorkOnce()) co_return;
  if (!_resume && !_next) co_return _preload.drop();
  const QString id = _resume ? _resume->id : order().idOf(*_next);
  const auto episode = _resume ? order().byId(id) : _next;
  std::optional<QString> url;
  // An episode that is to be resumed keeps its stored address if the source's addresses last, or
  // if the order doesn't know the episode. Otherwise a new one is asked for, with 8 seconds to
  // arrive. The other branch can rely on `_resume`: without it, `_next` is set and the condition
  // holds.
  if (episode && (!_resume || !source()->addressesLast()))
    url = co_await withTimeout(Catalog(*source()).episodePlayUrl(*episode), 8s);
  else
    url = _resume->url;
  // Asked after the wait, as the button may have got another target in the meantime. No address in
  // time leaves the preload as it is.
  if (!wanted() || !url) co_return;
  const WatchEntry entry = Store::get().history().resumeFor(id).value_or(WatchEntry());
  _preload.want(
      {.url = *url, .posSec = startOf(id), .durSec = entry.durationSeconds, .seriesId = item().id});
}

QString SeriesPage::playLabel() const {
  if (_resume) {
    const auto number = EpisodeNumber::in(_resume->title);
    // Whole minutes, rounded down: 3725 seconds count as 62, and 45 seconds as 0, which leaves the
    // time out of the label.
    const int minutes = int(_resume->positionSeconds / 60);
    return I18n::l("Reprendre", "Resume") + (number ? u' ' + number->label() : QString()) +
           (minutes > 0 ? u" · "_qs + Format::shortLength(minutes) : QString());
  }
  if (_next) return I18n::l("Lancer %1", "Play %1").arg(EpisodeNumber::of(*_next).label());
  return _stage == Loading ? I18n::l("Chargement…", "Loading…") : I18n::l("Réessayer", "Retry");
}

QString SeriesPage::playIcon() const {
  return _resume || _next ? "play_arrow-fill" : _stage == Loading ? "hourglass_empty" : "refresh";
}

// Tests in the same order as `playLabel()` and `playIcon()`, so the button does what it says.
// While the episodes load, with nothing to play yet, a press does nothing. The entry is copied
// into the request because `aim()` may replace `_resume` before the request is made.
void SeriesPage::play() {
  if (_resume)
    detach(launch(
        [this, entry = *_resume] {
          return resumeRequest(*source(), order(), facts()->detail(), entry);
        },
        addressLimit, cannotPlayEpisode()));
  else if (_next)
    start(*_next, startOf(order().idOf(*_next)));
  else if (_stage != Loading)
    reload();
}

// Episodes

void SeriesPage::playEpisode(int row) {
  if (const auto episode = _seasons.episodeAt(row))
    start(*episode, startOf(order().idOf(*episode)));
}

// The episode and the position are captured by value, since the caller's episode may be gone while
// the request is still waiting for its address.
void SeriesPage::start(const Episode& episode, int seconds) {
  detach(launch(
      [=, this] { return episodeRequest(*source(), order(), facts()->detail(), episode, seconds); },
      addressLimit, cannotPlayEpisode()));
}

void SeriesPage::mark(const QList<Episode>& episodes, bool seen) {
  detach(markEpisodes(*source(), order(), episodes, seen));
}

void SeriesPage::showMore() {
  Menu menu{.title = I18n::l("Plus d’options", "More options"),
            .rows = {addToListRow(item())},
            .closeButton = true};
  for (const SeriesVersion& version : std::as_const(_versions))
    if (version.item.id != item().id)
      menu.rows.push_back(
          {{.icon = "translate", .text = I18n::l("Version %1", "Version %1").arg(version.name)},
           [this, version] { replaceWithTitle(*Page::of(this), {.item = version.item}); }});
  addRecommendRow(menu.rows, item());
  // Starting over passes 0 seconds and so passes by the position that `startOf()` would give.
  if (const QList<Episode> story = order().story(); !story.isEmpty())
    menu.rows.push_back(
        {{.icon = "replay", .text = I18n::l("Recommencer la série", "Start series over")},
         [this, first = story.first()] { start(first, 0); }});

  // The rows below capture this copy, so they mark the season the menu was opened for. A season
  // that is partly seen gets both rows, since one is there for any season with episodes and the
  // other needs a single finished one.
  const QList<Episode> season = _seasons.selected();
  const QSet<QString> finished = Store::get().history().finishedEpisodes();
  if (!season.isEmpty())
    menu.rows.push_back(
        {{.icon = "done_all",
          .text = I18n::l("Marquer la saison %1 comme vue", "Mark season %1 as watched")
                      .arg(_seasons.season())},
         [=, this] { mark(season, true); }});
  if (std::ranges::any_of(season, [&](const auto& one) { return order().isIn(finished, one); }))
    menu.rows.push_back(
        {{.icon = "remove_done",
          .text = I18n::l("Marquer la saison %1 comme non vue", "Mark season %1 as unwatched")
                      .arg(_seasons.season())},
         [=, this] { mark(season, false); }});
  detach(openMenu(menu, stillOpen()));
}

void SeriesPage::showEpisodeMenu(int row) {
  const auto episode = _seasons.episodeAt(row);
  if (!episode) return;
  // Read once, so that the row does what its text says even if the history changes while the menu
  // is open.
  const bool seen = order().isIn(Store::get().history().finishedEpisodes(), *episode);
  Menu menu{.title = EpisodeNumber::of(*episode).label(), .closeButton = true};
  menu.rows.push_back({{.icon = seen ? "remove_done" : "check_circle",
                        .text = seen ? I18n::l("Marquer comme non vu", "Mark as unwatched")
                                     : I18n::l("Marquer comme vu", "Mark as watched")},
                       [=, this] { mark({*episode}, !seen); }});
  if (const QList<Episode> soFar = order().upTo(*episode); soFar.size() > 1)
    menu.rows.push_back(
        {{.icon = "done_all",
          .text = I18n::l("Vu jusqu’ici (%1 épisodes)", "Watched up to here (%1 episodes)")
                      .arg(soFar.size())},
         [=, this] { mark(soFar, true); }});
  detach(openMenu(menu, stillOpen()));
}

// Downloads

void SeriesPage::downloadEpisode(int row) {
  if (const auto episode = _seasons.episodeAt(row)) detach(download(episode));
}

QCoro::Task<> SeriesPage::download(std::optional<Episode> episode) {
  const auto isOpen = stillOpen();
  // `isOpen()` comes last because the age gate may wait for the user, who can leave the page
  // during that time.
  if (!source() || !co_await passesAgeGate() || !isOpen()) co_return;
  const TmdbDetail detail = facts()->detail();
  // The leading `::` is needed: the method of the same name, which takes a row, hides the free
  // function.
  if (episode)
    co_await ::downloadEpisode(*source(), order(), detail, *episode, isOpen);
  else
    co_await downloadEpisodes(*source(), order(), detail, _seasons.selected(), isOpen);
}

bool SeriesPage::isSeasonDownloaded() const {
  return source() && std::ranges::all_of(_seasons.selected(), [this](const Episode& episode) {
           return Downloads::get().isDownloaded(order().idOf(episode), source()->id);
         });
}

// Recaps

std::optional<EpisodeNumber> SeriesPage::storyEnd() const {
  // The episode being resumed comes first. S1E1 has no story before it and gives none, while S1E2
  // gives itself as the end. A title without a number falls through to the next unseen episode.
  if (const auto resumed = _resume ? EpisodeNumber::in(_resume->title) : std::nullopt)
    return resumed > EpisodeNumber{1, 1} ? resumed : std::nullopt;
  const auto next = _seasons.nextUnseen();
  // When nothing is being resumed and the next episode is the first of the story, there is nothing
  // to tell.
  if (!next || (!_resume && order().story().value(0) == *next)) return std::nullopt;
  return EpisodeNumber::of(*next);
}

void SeriesPage::showStory() {
  if (const auto end = storyEnd()) detach(showStorySoFar(item(), _tmdbId, *end));
}

void SeriesPage::showRecap() {
  // Season 0, and the -1 that stands for no season, ask for the recap of season 1.
  detach(showSeasonRecap(item(), _tmdbId, std::max(_seasons.season(), 1), stillOpen()));
}
