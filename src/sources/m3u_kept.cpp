#include "media/catalog_keys.h"
#include "media/episode_number.h"
#include "media/title_reading.h"
#include "sources/m3u_parser.h"

namespace {

QString idOfEntry(const QString& keptId) { return u"m3u_"_qs + M3uIds::episodeIdOf(keptId); }
/// "m3u_12_34" is an episode of "m3u_12".
QString idOfSeries(const QString& keptId) { return keptId.section(u'_', 0, 1); }

/// An entry of today, or a kept title, by what both may tell.
struct Known {
  QString id;
  QString name;
  QString group{}; ///< of a channel
  int year = 0;    ///< of a film, where its name holds one

  static Known channel(const MediaItem& item) {
    return {item.id, u"live|"_qs + item.name, item.raw.text("_group")};
  }
  static Known film(const MediaItem& item) {
    const auto read = TitleReading::of(item.name);
    return {item.id, u"vod|"_qs + normTitle(read.title), {}, read.year};
  }
  static Known episode(const QString& id, const QString& seriesId, EpisodeNumber number) {
    return {id, seriesId + number.label()};
  }
};

/// The only one that has all that is known of what was kept; empty where two have it.
QString theOne(QList<Known> alike, const Known& kept) {
  if (!kept.group.isEmpty())
    alike.removeIf([&](const Known& each) { return each.group != kept.group; });
  if (kept.year) {
    const bool isDated = std::ranges::count(alike, kept.year, &Known::year) > 0;
    alike.removeIf([&](const Known& each) { return each.year != (isDated ? kept.year : 0); });
  }
  // Versions of one film have its year.
  const bool isOne = std::ranges::all_of(alike, [&](const Known& each) {
    return each.id == alike.first().id || (each.year && each.year == alike.first().year);
  });
  return isOne && !alike.isEmpty() ? alike.first().id : QString();
}

/// Lets today's entries and series answer to the ids under which the household keeps them.
class FurtherIds {
public:
  FurtherIds(M3uCatalog& playlist, const QList<MediaItem>& kept) : _playlist(playlist) {
    std::ranges::copy_if(kept, std::back_inserter(_kept), [](const MediaItem& item) {
      return M3uIds::numberIn(idOfEntry(item.id)).has_value(); // else it is another source's
    });
  }

  /// `atAddresses` has the ids of entries by those that other devices make of their addresses.
  void find(const QHash<QString, QString>& atAddresses, const M3uIds& known) {
    // Then what isn't at its own is gone, and its name alone might mean another one.
    const bool addressesLast =
        atAddresses.isEmpty() && std::ranges::any_of(_kept, [&](const MediaItem& item) {
          return _playlist.entries.contains(idOfEntry(item.id));
        });
    const QSet<quint64> former = known.ids();
    QSet<QString> met;
    QList<Known> missing;
    for (const MediaItem& item : _kept) {
      const QString id = idOfEntry(item.id);
      if (met.contains(id) || _playlist.entries.contains(id)) continue;
      met << id;
      // What has stood beside today's entries is none of them, nor who is at its address now.
      if (former.contains(*M3uIds::numberIn(id))) continue;
      if (const QString entry = atAddresses.value(id); !entry.isEmpty())
        add(entry, id);
      else if (const auto title = knownOf(item);
               title && (!addressesLast || title->year || item.kind == MediaKind::series ||
                         !title->group.isEmpty()))
        missing << *title;
    }
    if (!missing.isEmpty()) findByName(missing);
    findSeries();
    if (_ids.isEmpty()) return;
    for (auto& shelf : _playlist.shelves)
      for (MediaItem& item : shelf.items)
        for (const QString& id : _ids.value(item.id)) item.addKeptId(id);
  }

private:
  void add(const QString& entry, const QString& id) {
    _playlist.entries.insert(id, _playlist.entries.value(entry));
    _ids[entry] << id;
  }

  std::optional<Known> knownOf(const MediaItem& kept) const {
    if (kept.name.isEmpty()) return std::nullopt; // most of what was seen
    MediaItem item = kept;
    item.id = idOfEntry(kept.id);
    if (kept.kind == MediaKind::vod) return Known::film(item);
    if (kept.kind == MediaKind::series) {
      const auto number = EpisodeNumber::in(kept.name);
      if (!number) return std::nullopt;
      const QString series = idOfSeries(kept.id);
      return Known::episode(item.id, _playlist.formerSeries.value(series, series), *number);
    }
    return Known::channel(item);
  }

  void findByName(const QList<Known>& missing) {
    QHash<QString, QList<Known>> alike;
    for (const Known& kept : missing) alike.insert(kept.name, {});
    const auto note = [&](const Known& entry) {
      if (const auto found = alike.find(entry.name); found != alike.end()) *found << entry;
    };
    for (const MediaItem& item : _playlist.of(MediaKind::live).items) note(Known::channel(item));
    for (const MediaItem& item : _playlist.of(MediaKind::vod).items) note(Known::film(item));
    for (const auto& [series, episodes] : std::as_const(_playlist.episodes).asKeyValueRange())
      for (const Episode& episode : episodes)
        note(Known::episode(episode.cmd, series, EpisodeNumber::of(episode)));
    for (const Known& kept : missing)
      if (const QString entry = theOne(alike.value(kept.name), kept); !entry.isEmpty())
        add(entry, kept.id);
  }

  /// A series may be kept under an id that an earlier version gave it; its episodes tell which one
  /// it is today. An episode has but one id: that under which it is kept.
  void findSeries() {
    QSet<QString> keptEntries;
    QHash<QString, QStringList> orphans; // series, by an entry of each
    for (const MediaItem& item : _kept) {
      const QString entry = idOfEntry(item.id), series = idOfSeries(item.id);
      keptEntries << entry;
      if (item.kind == MediaKind::series && !_playlist.episodes.contains(series))
        orphans[entry] << series;
    }
    if (orphans.isEmpty() && _ids.isEmpty()) return;
    QHash<QString, QString> today = _playlist.formerSeries;
    for (auto each = _playlist.episodes.begin(); each != _playlist.episodes.end(); ++each)
      for (Episode& episode : *each) {
        const QStringList further = _ids.value(episode.cmd);
        for (const QString& id : QStringList{episode.cmd} + further)
          for (const QString& series : orphans.value(id)) today.insert(series, each.key());
        if (!further.isEmpty() && !keptEntries.contains(episode.cmd))
          episode.id = M3uIds::episodeIdOf(further.first());
      }
    for (const QStringList& ofEntry : std::as_const(orphans))
      for (const QString& series : ofEntry)
        if (const QString id = today.value(series);
            !id.isEmpty() && !_playlist.episodes.contains(series)) {
          _playlist.episodes.insert(series, _playlist.episodes.value(id));
          _ids[id] << series;
        }
  }

  M3uCatalog& _playlist;
  QList<MediaItem> _kept;
  QHash<QString, QStringList> _ids; ///< by today's
};

} // namespace

void M3uCatalog::keepCategories(const M3uCatalog& before) {
  for (size_t kind = 0; kind < shelves.size(); ++kind) {
    QHash<QString, QString> idsBefore; // by name
    int last = 0;
    for (const Category& category : before.shelves[kind].categories) {
      idsBefore.insert(category.name, category.id);
      last = std::max(last, category.id.toInt());
    }
    QHash<QString, QString> ids; // by today's
    for (Category& category : shelves[kind].categories) {
      const QString known = idsBefore.take(category.name);
      const QString id = known.isEmpty() ? QString::number(++last) : known;
      ids.insert(std::exchange(category.id, id), id);
    }
    for (MediaItem& item : shelves[kind].items) item.categoryId = ids.value(item.categoryId);
  }
}

void M3uCatalog::keepIds(M3uIds& known, const QList<MediaItem>& kept) {
  const QHash<quint64, quint64> moved = known.update(std::exchange(marks, {}));
  QHash<QString, QString> names;
  names.reserve(moved.size());
  for (auto each = moved.cbegin(); each != moved.cend(); ++each)
    names.insert(M3uIds::textOf(each.key()), M3uIds::textOf(each.value()));
  const auto rename = [&](QString& id) {
    if (const auto name = names.constFind(id); name != names.cend()) id = *name;
  };
  const auto renameKeys = [&](auto& table) {
    std::remove_reference_t<decltype(table)> renamed;
    renamed.reserve(table.size());
    for (auto each = table.begin(); each != table.end(); ++each) {
      QString id = each.key();
      rename(id);
      renamed.insert(id, std::move(*each));
    }
    table = std::move(renamed);
  };
  if (!names.isEmpty()) {
    for (Shelf& shelf : shelves)
      for (MediaItem& item : shelf.items) rename(item.id);
    renameKeys(entries);
    renameKeys(episodes);
    for (QList<Episode>& series : episodes)
      for (Episode& episode : series) {
        rename(episode.cmd);
        episode.id = M3uIds::episodeIdOf(episode.cmd);
      }
  }
  FurtherIds(*this, kept).find(names, known);
}
