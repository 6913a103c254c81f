#include "catalog/remembered.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "store/store.h"
#include "ui/pictures/retry_round.h"

namespace {

QString keyOf(const SourcedItem& kept) {
  const QString key = kept.sourceId + u'|' + itemKey(kept.item);
  return kept.sourceId.isEmpty() ? key + u'|' + kept.item.name : key;
}

/// By the names that the categories had when the provider was asked last. For a child that isn't
/// enough.
QList<Standing> lastStandingsOf(const QList<MediaItem>& channels, const Source& source,
                                const Audience& viewer) {
  if (viewer.isKids()) return QList<Standing>(channels.size(), Standing::Refused);
  const auto categories = Store::get().categoryNames().lastListed(source, MediaKind::live);
  const Audience informed = viewer.in(source.id).knowing(MediaKind::live, categories);
  QList<Standing> standings;
  for (const MediaItem& channel : channels)
    standings << (!std::ranges::count(categories, channel.categoryId, &Category::id)
                      ? Standing::Unknown
                  : informed.allows(channel) ? Standing::Shown
                                             : Standing::Refused);
  return standings;
}

/// None for a channel that the provider has no more.
QCoro::Task<Result<QList<std::optional<Standing>>>> standingsNow(Source source, Audience viewer,
                                                                 QList<MediaItem> channels) {
  const Catalog catalog(source);
  const auto informed = co_await catalog.informed(viewer.includingHidden(), MediaKind::live);
  if (!informed) co_return informed.failure();
  const auto listed = co_await catalog.listedNow(channels);
  if (!listed) co_return listed.failure();
  QList<std::optional<Standing>> standings(channels.size());
  for (qsizetype place = 0; place < channels.size(); ++place)
    if (const auto now = std::ranges::find_if(
            *listed,
            [&](const MediaItem& one) { return one.allIds().contains(channels[place].id); });
        now != listed->end())
      standings[place] = informed->allows(*now) ? Standing::Shown : Standing::Refused;
  co_return standings;
}

/// The provider of another source isn't asked, and a minor doesn't wait long for its own.
QCoro::Task<Result<QList<Standing>>> standingsOfChannels(Source source, Audience viewer,
                                                         QList<MediaItem> channels) {
  QList<Standing> standings = lastStandingsOf(channels, source, viewer);
  if (source.id != Store::get().sources().currentId()) co_return standings;
  auto asked = standingsNow(source, viewer, channels);
  const auto now =
      viewer.isKids() ? co_await std::move(asked) : co_await within(10s, std::move(asked));
  if (!now && viewer.isKids()) co_return now.failure();
  for (qsizetype place = 0; now && place < channels.size(); ++place)
    standings[place] = (*now)[place].value_or(standings[place]);
  co_return standings;
}

/// Looks kept titles up in every source that may have them.
class LookUp {
public:
  LookUp(Audience viewer, QList<SourcedItem> kept)
      : _viewer(std::move(viewer)), _kept(std::move(kept)),
        _found(_kept.size(), Standing::Unknown) {}

  /// In their order; none for what couldn't be told.
  QCoro::Task<QList<std::optional<Standing>>> run() {
    const QList<Source> sources = Store::get().sources().all();
    for (const Source& source : sources) {
      co_await ask(source, Ask::Channels);
      co_await ask(source, Ask::Titles);
    }
    for (const qsizetype place : std::as_const(_failed))
      if (_found[place] != Standing::Shown) _found[place].reset();
    co_return std::as_const(_found);
  }

private:
  enum class Ask { Channels, Titles };

  QCoro::Task<> ask(Source source, Ask which) {
    const bool areChannels = which == Ask::Channels;
    QList<qsizetype> places;
    QList<MediaItem> items;
    for (qsizetype place = 0; place < _kept.size(); ++place) {
      const auto& [item, sourceId] = _kept[place];
      if (areChannels != (item.kind == MediaKind::live) || _found[place] == Standing::Shown ||
          (!sourceId.isEmpty() && sourceId != source.id))
        continue;
      places << place;
      items << item;
      // A source's own id tells enough, and its provider may rename the title.
      if (!sourceId.isEmpty()) items.last().name.clear();
    }
    if (items.isEmpty()) co_return;
    const auto standings = areChannels ? co_await standingsOfChannels(source, _viewer, items)
                                       : co_await CatalogDb::standingsOf(source.id, _viewer, items);
    for (qsizetype i = 0; i < places.size(); ++i)
      if (standings)
        _found[places[i]] = std::max(_found[places[i]], std::optional((*standings)[i]));
      else
        _failed << places[i];
  }

  Audience _viewer;
  QList<SourcedItem> _kept;
  QList<std::optional<Standing>> _found;
  QSet<qsizetype> _failed;
};

} // namespace

Remembered& Remembered::get() {
  static auto& one = *new Remembered;
  return one;
}

Remembered::Remembered() {
  connect(&CatalogImport::get(), &CatalogImport::stored, this, &Remembered::askAnew);
  connect(&CatalogImport::get(), &CatalogImport::writtenChanged, this, &Remembered::askAnew);
  connect(&Store::get(), &Store::sourcesChanged, this, &Remembered::askAnew);
}

SourcedItem Remembered::placeOf(const MediaItem& item) {
  return {item, item.kind == MediaKind::live ? Store::get().sources().currentId() : QString()};
}

SourcedItem Remembered::placeOf(const WatchEntry& entry) {
  const bool isEpisode = entry.kind == MediaKind::series;
  return {{.kind = entry.kind,
           .id = isEpisode ? entry.seriesId() : entry.id,
           .name = isEpisode ? QString() : entry.title},
          entry.sourceId};
}

SourcedItem Remembered::placeOf(const DiaryEntry& entry) {
  return {{.kind = entry.kind, .name = entry.title}, {}};
}

bool Remembered::isJudged() {
  if (!Store::get().parental().isViewerRestricted()) return false;
  const Audience viewer = Audience::current().in({}).includingHidden();
  if (viewer != _viewer) {
    _viewer = viewer;
    forgetAll();
  }
  return true;
}

bool Remembered::isFit(std::optional<Standing> answer) const {
  return answer == Standing::Shown || (answer == Standing::Unknown && !_viewer.isKids());
}

void Remembered::forgetAll() {
  _answers.clear();
  _titles.asked.clear();
  _channels.asked.clear();
}

Standing Remembered::standingOf(const SourcedItem& kept) {
  return isJudged() ? answerFor(kept).value_or(Standing::Unknown) : Standing::Shown;
}

std::optional<Standing> Remembered::answerFor(const SourcedItem& kept) {
  if (!_viewer.allows(kept.item.name)) return Standing::Refused;
  const QString key = keyOf(kept);
  Answer& answer = _answers[key];
  if (!answer.standing) {
    answer.kept = kept;
    ask(kept);
  }
  return answer.standing;
}

void Remembered::ask(const SourcedItem& kept) {
  Questions& questions = isChannel(kept) ? _channels : _titles;
  questions.asked << keyOf(kept);
  if (!questions.answering.isRunning()) detach(settled(questions));
}

void Remembered::askAnew() {
  if (!isJudged()) forgetAll();
  for (const Answer& answer : std::as_const(_answers)) ask(answer.kept);
}

QCoro::Task<> Remembered::settled() { return settled(_titles); }

QCoro::Task<> Remembered::settled(Questions& questions) {
  if (!questions.asked.isEmpty() || questions.answering.isRunning())
    co_await questions.answering.run([this, &questions] { return answerAll(questions); });
}

QCoro::Task<> Remembered::answerAll(Questions& questions) {
  co_await delay(0ms); // the rest of the list that is being read joins
  while (!questions.asked.isEmpty()) {
    const Audience viewer = _viewer;
    QList<SourcedItem> kept;
    for (const QString& key : std::exchange(questions.asked, {})) kept << _answers.value(key).kept;
    LookUp lookUp(viewer, kept);
    const auto found = co_await lookUp.run();
    if (viewer != _viewer) continue;
    bool hasNews = false;
    for (qsizetype place = 0; place < kept.size(); ++place)
      if (const auto standing = found[place]) {
        const auto before = std::exchange(_answers[keyOf(kept[place])], {kept[place], standing});
        hasNews |= before.standing != standing;
      }
    if (found.contains(std::nullopt)) _retry.once(retryRoundEvery, [this] { askAnew(); });
    if (hasNews) emit changed(); // whoever hears it may ask for more
  }
}
