/*
 * Keeps the versions of one film, ranks them, and decides which would play. `open` ranks what is
 * known at once, `complete` then looks up the versions and their files, and `probe` asks the
 * provider for facts about them. Each stage ends in `rank`, which renews the shown list and the
 * selection and passes them on to the chips. The coroutines check a guard from `_life` after
 * waiting, before they touch the members again.
 */
#include "details/film/version_choice.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/provider_info.h"
#include "details/film/version_wishes.h"
#include "downloads/downloads.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

constexpr qsizetype mostProbed = 8;
constexpr qsizetype probedAtOnce = 2;

QCoro::Task<VersionFacts> factsOf(Source source, MediaItem version) {
  // A provider that takes longer than 8 seconds costs this version its details, not its place: its
  // facts are then made from an empty record.
  const auto info = co_await withTimeout(ProviderInfo::film(source, version.id), 8s);
  co_return VersionFacts::of(version, info.value_or(Json()));
}

} // namespace

void VersionChoice::open(const MediaItem& film, const QList<MediaItem>& versions) {
  _film = film;
  _versions.all = versions;
  rank();
}

QCoro::Task<> VersionChoice::complete(Source source) {
  const auto alive = _life.now();
  if (_versions.all.size() < 2) {
    const auto card =
        co_await CatalogDb::groupOf(source.id, Audience::current().includingHidden(), _film.id);
    // A card whose year rules out this film is left alone, and the versions stay as they were.
    if (!alive() || !card || !Quality::mayBeOfOneYear(*card, _film)) co_return;
    _versions.all = card->versions;
    // The group may come without the film that the page was opened with, which must remain among
    // the choices.
    if (std::ranges::count(all(), _film.id, &MediaItem::id) == 0) _versions.all.prepend(_film);
  }
  QList<MediaItem> files;
  // Loops over a copy, as `open` may replace the list while this waits for an answer.
  for (const MediaItem& version : QList(all())) {
    // A version whose files can't be had stands in for them itself.
    files += (co_await Catalog(source).filesOf(version)).valueOr({version});
    if (!alive()) co_return;
  }
  _versions.all = files;
  rank();
  if (!source.linksWorkOnce() && files.size() > 1) co_await probe(source);
}

QCoro::Task<> VersionChoice::probe(Source source) {
  const auto alive = _life.now();
  // The page asks about the film itself anyway: by its turn the answer is there.
  QList<MediaItem> asked = all().mid(0, mostProbed);
  // Puts the film last among those asked, with the others in their old order.
  std::ranges::stable_partition(asked, [this](const auto& one) { return one.id != _film.id; });

  QHash<QString, VersionFacts> facts;
  // Both tasks of a batch are started before the first is awaited. Five versions go out as 2, 2
  // and 1.
  for (qsizetype first = 0; first < asked.size(); first += probedAtOnce) {
    std::vector<std::pair<QString, QCoro::Task<VersionFacts>>> running;
    for (const MediaItem& version : asked.mid(first, probedAtOnce))
      running.emplace_back(version.id, factsOf(source, version));
    for (auto& [id, task] : running) facts.insert(id, co_await task);
    if (!alive()) co_return;
  }
  // Stored in one go after the last batch, so that the chips are ranked once and not after every
  // answer.
  _versions.facts = facts;
  rank();
}

void VersionChoice::setTmdbId(int id) {
  _versions.givenTmdbId = QString::number(id);
  // Before there are facts the id is only kept; the ranking at the end of `probe` then uses it.
  if (!_versions.facts.isEmpty()) rank();
}

void VersionChoice::pick(int row) {
  if (row < 0 || row >= _shown.size()) return;
  _selected = _shown[row];
  _userPicked = true;
  showChips();
}

QStringList VersionChoice::titleIds() const {
  QStringList ids;
  // Versions found to be another film are left out, or that film's progress would count as this
  // one's.
  for (const MediaItem& version : QList{_film} + all())
    if (!_versions.isOtherFilm(version)) ids << version.id << version.keptIds();
  ids.removeDuplicates();
  return ids;
}

std::optional<WatchEntry> VersionChoice::resumeEntry() const {
  const QStringList ids = titleIds();
  std::optional<WatchEntry> latest;
  for (const WatchEntry& entry : Store::get().history().entries())
    if (entry.kind == _film.kind && ids.contains(entry.id) &&
        (!latest || entry.updatedAt > latest->updatedAt))
      latest = entry;
  return latest;
}

bool VersionChoice::skipsUhd() const {
  return _uhdSkipped && hasChoice() && Quality::qRank(_selected.name) < 4;
}

void VersionChoice::rank() {
  if (all().isEmpty()) _versions.all = {_film};
  _shown = _versions.ranked();
  // A picked version is looked up again by its id, since files may have taken the place of the
  // version picked. If no shown version answers to it, the default is selected.
  const auto kept = _userPicked ? _versions.shownVersionFor(_selected.id, _shown) : std::nullopt;
  _selected = kept ? *kept : defaultVersion();
  showChips();
}

// The first that applies wins: the downloaded version, the one watched last, then the one that
// suits the wishes best.
MediaItem VersionChoice::defaultVersion() {
  if (all().size() < 2) return _film;
  const QString source = Store::get().sources().currentId();
  if (Downloads::get().isDownloaded(_film.id, source)) {
    const QString stored = Downloads::get().forId(_film.id, source)->streamItem().id;
    if (const auto version = _versions.shownVersionFor(stored, _shown)) return *version;
  }
  if (const auto entry = resumeEntry())
    if (const auto watched = _versions.resumedVersion(*entry, _shown)) return *watched;
  const auto [version, skippedUhd] = VersionWishes::current().preferred(all());
  // Once set this stays set through later rankings, so `skipsUhd` also checks that the selected
  // version is itself below 4K.
  _uhdSkipped |= skippedUhd;
  // Falls back to the first shown version, and to the preferred one itself if none is shown.
  return _versions.shownVersionFor(version.id, _shown).value_or(_shown.value(0, version));
}

void VersionChoice::showChips() {
  std::vector<VersionChip> chips;
  for (const MediaItem& version : hasChoice() ? _shown : QList<MediaItem>()) {
    VersionChip chip{.id = version.id, .selected = version.id == _selected.id};
    if (const auto facts = _versions.facts.constFind(version.id); facts != _versions.facts.cend()) {
      // The number handed over is the chip's row, counted from 0, as the chip is not in the list
      // yet.
      chip.headline = facts->headline(version.rawName(), int(chips.size()));
      chip.detail = facts->detail();
    } else {
      chip.headline = FilmVersions::labelOf(version);
    }
    if (chip.detail.isEmpty()) chip.detail = Quality::languageOf(version.rawName());
    // Avoids saying it twice: a headline "1080p · VF" with the detail "VF" loses the detail.
    if (chip.headline.endsWith(u" · "_qs + chip.detail)) chip.detail.clear();
    chips.push_back(chip);
  }
  _chips.show(std::move(chips));
  emit changed();
}
