/*
 * Keeps a stored list of series titles with unopened episodes, and shows system notices for those
 * and for films that have reached 4K. A check asks TitleWatch which favourites have grown, adds
 * them to the list through store() and then shows one notice for them all; films in 4K are
 * announced but not flagged. The preference holds the titles as they came, while _flagged holds
 * their cleaned keys, so that asking about a card reads no storage. store() writes both, which
 * keeps them in step.
 */
#include "curation/new_episodes.h"

#include "curation/title_watch.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "notices/notices.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

const QString lastCheckKey = u"tavlo_ep_lastcheck_v1"_qs;
const QString unopenedKey = u"tavlo_ep_new_v1"_qs;
enum NoticeId { EpisodesNotice = 1, QualityNotice };

// Titles are compared only by this key, on both sides, so "DARK — S1E3" and "|MULTI| Dark 4K" both
// meet the flag of "Dark".
QString badgeKey(const QString& title) {
  return Quality::displayTitle(EpisodeItem::seriesName(title), {}, true).toLower().trimmed();
}

QStringList unopenedTitles() { return json::texts(Store::get().preferences().json(unopenedKey)); }

QString firstThree(const QStringList& titles) {
  return titles.mid(0, 3).join(u", ") + (titles.size() > 3 ? u"…"_qs : QString());
}

Notice episodesNotice(const QStringList& titles) {
  if (titles.size() == 1)
    return {EpisodesNotice, I18n::l("Nouvel épisode 🎬", "New episode 🎬"),
            I18n::l("%1 a un nouvel épisode disponible.", "%1 has a new episode available.")
                .arg(titles.first())};
  return {EpisodesNotice,
          I18n::l("%1 séries mises à jour 🎬", "%1 series updated 🎬").arg(titles.size()),
          I18n::l("%1 ont de nouveaux épisodes.", "%1 have new episodes.").arg(firstThree(titles))};
}

Notice qualityNotice(const QStringList& titles) {
  if (titles.size() == 1)
    return {QualityNotice, I18n::l("Dispo en 4K ✨", "Now in 4K ✨"),
            I18n::l("%1 est maintenant disponible en 4K.", "%1 is now available in 4K.")
                .arg(titles.first())};
  return {QualityNotice,
          I18n::l("%1 titres passés en 4K ✨", "%1 titles now in 4K ✨").arg(titles.size()),
          I18n::l("%1 sont maintenant en 4K.", "%1 are now in 4K.").arg(firstThree(titles))};
}

} // namespace

NewEpisodes& NewEpisodes::get() {
  static auto& one = *new NewEpisodes;
  return one;
}

NewEpisodes::NewEpisodes() {
  const auto read = [this] { store(unopenedTitles()); };
  connect(&Store::get(), &Store::dataReplaced, this, read);
  read();
}

// A timer already running is left alone, so making the home again doesn't put the check off. The
// 15-second retries use the same timer.
void NewEpisodes::scheduleCheck() {
  if (!_checkTimer.isActive()) _checkTimer.once(120s, [this] { checkWhenQuiet(); });
}

/// Whoever has watched something may close the program soon after it.
void NewEpisodes::checkWhenQuiet() {
  if (PlaybackPresence::get().openPlayers() == 0 && !Store::get().sources().isVisiting())
    detach(check());
  else
    _checkTimer.once(15s, [this] { checkWhenQuiet(); });
}

QCoro::Task<> NewEpisodes::check() {
  co_await _checking.run([this] { return runCheck(); });
}

QCoro::Task<> NewEpisodes::runCheck() {
  Store& household = Store::get();
  // Without a stamp the age counts from 0, so the first check runs. A stamp in the future gives a
  // negative age and doesn't hold the check back.
  const Millis since(Clock::nowMs() - household.preferences().integer(lastCheckKey).value_or(0));
  if (!household.sources().current() || (since >= 0ms && since < 4h)) co_return;
  const TitleWatch watch(*household.sources().current());

  QStringList grown;
  if (household.settings().get(setting::notifNewEpisodes)) grown = co_await watch.grownSeries();
  // Written even when nothing has grown or the setting is off, and before the films are asked
  // about, so the four hours count from here.
  household.preferences().setInteger(lastCheckKey, Clock::nowMs());
  if (!grown.isEmpty()) {
    // The list is read after the wait, so a series opened meanwhile isn't flagged again by an
    // older copy.
    store(unopenedTitles() + grown);
    co_await Notices::get().show(episodesNotice(grown));
  }

  if (!household.settings().get(setting::notifQuality)) co_return;
  const QStringList upgraded = co_await watch.filmsNowIn4k();
  if (!upgraded.isEmpty()) co_await Notices::get().show(qualityNotice(upgraded));
}

bool NewEpisodes::isFlagged(const QString& title) const {
  return !_flagged.isEmpty() && _flagged.contains(badgeKey(title));
}

void NewEpisodes::markSeen(const QString& title) {
  if (!isFlagged(title)) return;
  QStringList titles = unopenedTitles();
  // Goes by key, so several stored spellings of one series leave together.
  titles.removeIf(
      [seen = badgeKey(title)](const QString& other) { return badgeKey(other) == seen; });
  store(titles);
}

void NewEpisodes::store(QStringList titles) {
  titles.removeDuplicates();
  Json list = Json::array();
  _flagged.clear();
  for (const QString& title : std::as_const(titles)) {
    list.push_back(title);
    _flagged << badgeKey(title);
  }
  // An empty list removes the preference altogether.
  Store::get().preferences().setJsonOrRemove(unopenedKey, list);
  emit flaggedChanged();
}
