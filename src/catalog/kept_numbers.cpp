#include "catalog/kept_numbers.h"

#include "base/worker.h"
#include "catalog/catalog_db.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "store/personal/kept_of_source.h"
#include "store/store.h"

namespace {

/// How many lists with new ids have come in this run.
int newLists = 0;

void learn(const Source& source, MediaKind kind, const TitleNumbers::Ids& today) {
  TitleNumbers& numbers = Store::get().numbers();
  const quint64 before = numbers.revision();
  numbers.learn(source.id, kind, today);
  if (numbers.revision() != before) Store::get().notifyListeners(Topic::Favorites | Topic::History);
}

} // namespace

QCoro::Task<> KeptNumbers::followTitles(Source source, MediaKind kind) {
  if (source.type != SourceType::xtream) co_return;
  const QList<MediaItem> kept =
      co_await inBackground([all = Store::get().kept(source, kind)] { return all.titles(); });
  const auto last = Store::get().numbers().moved(source.id, kind);
  const auto today = co_await CatalogDb::idsToday(source.id, kind, kept, last);
  if (!today || !Store::get().sources().byId(source.id)) co_return;
  const bool isNewList = std::ranges::any_of(kept, [&](const MediaItem& title) {
    const QString id = today->value(title.id);
    return id != last.value(title.id, TitleNumbers::plainId(title.id));
  });
  // What services and the provider have told of the former ids holds for other titles now.
  if (isNewList) {
    ++newLists;
    co_await Store::get().cache().removeSource(source.id);
  }
  learn(source, kind, *today);
}

QString KeptNumbers::memoryKey(const Source& source, const QString& id) {
  return u"%1|%2|%3"_qs.arg(source.id, id, QString::number(newLists));
}

void KeptNumbers::followEpisodes(const Source& source, const QString& seriesId,
                                 const QList<Episode>& listed) {
  if (source.type != SourceType::xtream || listed.isEmpty()) return;
  const TitleNumbers& numbers = Store::get().numbers();
  TitleNumbers::Ids today;
  const QStringList keptIds = numbers.keptIds(source.id, MediaKind::series, seriesId);
  for (const MediaItem& kept : Store::get().kept(source, MediaKind::series).episodesOf(keptIds)) {
    const QString last = numbers.today(source.id, MediaKind::series, kept.id);
    const auto number = EpisodeNumber::in(kept.name);
    auto found = std::ranges::find(listed, EpisodeItem::split(last)->episode, &Episode::id);
    if (number && (found == listed.end() || EpisodeNumber::of(*found) != *number))
      if (const auto same = std::ranges::find(listed, *number, &EpisodeNumber::of);
          same != listed.end())
        found = same;
    if (found != listed.end()) today.insert(kept.id, seriesId + u'_' + found->id);
  }
  learn(source, MediaKind::series, today);
}
