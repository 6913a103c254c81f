#include "media/catalog_keys.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/title_reading.h"
#include "sources/m3u_parser.h"

namespace {

using Aliases = QHash<QString, QString>;

QString idOfEntry(const QString& keptId) { return u"m3u_"_qs + M3uIds::episodeIdOf(keptId); }

/// What is kept tells neither group nor guide id.
struct KnownBy {
  QString text;
  int year = 0; ///< of a film, where its name holds one

  static KnownBy channel(const QString& name) { return {u"live|"_qs + name}; }
  static KnownBy film(const QString& name) {
    const auto read = TitleReading::of(name);
    return {u"vod|"_qs + normTitle(read.title), read.year};
  }
  static KnownBy episode(const QString& seriesId, EpisodeNumber number) {
    return {seriesId + number.label()};
  }
  static std::optional<KnownBy> of(const MediaItem& kept) {
    if (kept.name.isEmpty()) return std::nullopt;
    if (kept.kind == MediaKind::live) return channel(kept.name);
    if (kept.kind == MediaKind::vod) return film(kept.name);
    const auto number = EpisodeNumber::in(kept.name);
    return number ? std::optional(episode(EpisodeItem::seriesOf(kept.id), *number)) : std::nullopt;
  }
};

/// An entry of today that may be what was kept.
struct Candidate {
  QString id;
  int year = 0;
  MediaItem* item = nullptr; ///< none for an episode
};

/// Two films of one name are told apart by their years, or not at all.
QList<Candidate> ofYear(QList<Candidate> alike, int year) {
  QSet<int> years;
  for (const Candidate& each : std::as_const(alike))
    if (each.year) years << each.year;
  if (!year) return years.size() > 1 ? QList<Candidate>() : alike;
  alike.removeIf([year](const Candidate& each) { return each.year && each.year != year; });
  return alike;
}

/// Finds what the household keeps under ids that are unknown here: from another device, or from
/// before there were notes. An entry takes over one of them, unless its own is kept, too; it
/// answers to all others.
Aliases adoptIds(M3uCatalog& playlist, M3uIds& known, const QList<MediaItem>& kept) {
  QSet<QString> taken;
  for (const MediaItem& item : kept) taken << idOfEntry(item.id);
  QSet<QString> met;
  QList<std::pair<QString, KnownBy>> missing;
  QHash<QString, QList<Candidate>> alike;
  for (const MediaItem& item : kept) {
    if (item.name.isEmpty()) continue; // most of what was seen
    const QString id = idOfEntry(item.id);
    const auto number = M3uIds::numberIn(id);
    if (!number || met.contains(id) || playlist.entries.contains(id) || known.knows(*number))
      continue;
    if (const auto name = KnownBy::of(item)) {
      met << id;
      missing.emplaceBack(id, *name);
      alike.insert(name->text, {});
    }
  }
  if (missing.isEmpty()) return {};

  // An entry with a new address may already have one of them.
  const auto moved = M3uIds(known).update(playlist.marks);
  const auto isTaken = [&](const Candidate& each) {
    const quint64 number = *M3uIds::numberIn(each.id);
    return taken.contains(each.id) || taken.contains(M3uIds::textOf(moved.value(number, number)));
  };
  const auto add = [&](const KnownBy& name, const QString& id, MediaItem* item = nullptr) {
    if (const auto found = alike.find(name.text); found != alike.end())
      *found += Candidate{id, name.year, item};
  };
  for (MediaItem& channel : playlist.shelves[size_t(MediaKind::live)].items)
    add(KnownBy::channel(channel.name), channel.id, &channel);
  for (MediaItem& film : playlist.shelves[size_t(MediaKind::vod)].items)
    add(KnownBy::film(film.name), film.id, &film);
  for (auto series = playlist.episodes.cbegin(); series != playlist.episodes.cend(); ++series)
    for (const Episode& episode : *series)
      add(KnownBy::episode(series.key(), EpisodeNumber::of(episode)), episode.cmd);

  Aliases aliases;
  for (const auto& [id, name] : std::as_const(missing)) {
    const QList<Candidate> candidates = ofYear(alike.value(name.text), name.year);
    if (candidates.isEmpty()) continue;
    const auto free = std::ranges::find_if_not(candidates, isTaken);
    if (free != candidates.end()) {
      known.adopt(*M3uIds::numberIn(id), *M3uIds::numberIn(free->id));
      taken << free->id;
    } else {
      aliases.insert(id, candidates.first().id);
      if (MediaItem* item = candidates.first().item) item->addKeptId(id);
    }
  }
  return aliases;
}

} // namespace

void M3uCatalog::keepIds(M3uIds& known, const QList<MediaItem>& kept) {
  const Aliases aliases = adoptIds(*this, known, kept);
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
  for (auto alias = aliases.cbegin(); alias != aliases.cend(); ++alias) {
    QString id = alias.value();
    rename(id);
    entries.insert(alias.key(), entries.value(id));
  }
}
