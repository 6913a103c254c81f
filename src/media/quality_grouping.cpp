#include "base/worker.h"
#include "media/quality.h"
#include "media/title_record.h"
#include "media/title_text.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <span>

namespace {

using Index = quint32;
using Indices = std::span<const Index>;
constexpr Index noIndex = ~Index(0);

/// Lists of ascending indices in one block, in the order of their first members.
class IndexLists {
public:
  /// `firstOf[i]` is the first member of the list that `i` is in, or `noIndex` for none.
  explicit IndexLists(const std::vector<Index>& firstOf) {
    std::vector<Index> nextPlace(firstOf.size());
    for (const Index first : firstOf)
      if (first != noIndex) ++nextPlace[first];
    for (Index& sizeThenPlace : nextPlace)
      if (sizeThenPlace > 0)
        _starts.push_back(_starts.back() + std::exchange(sizeThenPlace, _starts.back()));
    _members.resize(_starts.back());
    for (Index i = 0; i < firstOf.size(); ++i)
      if (firstOf[i] != noIndex) _members[nextPlace[firstOf[i]]++] = i;
  }

  size_t size() const { return _starts.size() - 1; }
  Indices operator[](size_t list) const {
    return Indices(_members).subspan(_starts[list], _starts[list + 1] - _starts[list]);
  }

private:
  std::vector<Index> _starts{0};
  std::vector<Index> _members;
};

/// Gathers the records in which one text is equal; `hashOf` gives none to leave a record out.
template <class HashOf>
IndexLists listsOfEqual(const std::vector<TitleRecord>& records, QString TitleRecord::* text,
                        HashOf hashOf) {
  std::vector<Index> table(std::bit_ceil(2 * records.size() + 1), noIndex);
  std::vector<Index> firstOf(records.size(), noIndex);
  const size_t mask = table.size() - 1;
  for (Index i = 0; i < records.size(); ++i) {
    const std::optional<size_t> hash = hashOf(records[i]);
    if (!hash) continue;
    size_t at = *hash & mask;
    while (table[at] != noIndex && records[table[at]].*text != records[i].*text)
      at = (at + 1) & mask;
    if (table[at] == noIndex) table[at] = i;
    firstOf[i] = table[at];
  }
  return IndexLists(firstOf);
}

/// A union-find forest in which a group has at most one year, and its smallest index as root.
class Forest {
public:
  explicit Forest(const std::vector<TitleRecord>& records) : _parent(records.size()) {
    std::iota(_parent.begin(), _parent.end(), 0);
    _year.reserve(records.size());
    for (const TitleRecord& record : records) _year.push_back(record.year);
  }

  Index find(Index i) {
    while (_parent[i] != i) i = _parent[i] = _parent[_parent[i]];
    return i;
  }
  int yearOfRoot(Index root) const { return _year[root]; }

  /// Refused between two different years: the order of the calls decides the groups.
  void unite(Index a, Index b) {
    const auto [root, child] = std::minmax({find(a), find(b)});
    if (_year[root] && _year[child] && _year[root] != _year[child]) return;
    _parent[child] = root;
    _year[root] = std::max(_year[root], _year[child]);
  }

  IndexLists groups() {
    for (Index i = 0; i < _parent.size(); ++i) _parent[i] = _parent[_parent[i]];
    return IndexLists(_parent);
  }

private:
  std::vector<Index> _parent;
  std::vector<int> _year;
};

std::optional<qint64> idAsNumber(QStringView id) {
  const bool hexadecimal = id.contains(u"0x", Qt::CaseInsensitive);
  bool ok = false;
  const qint64 number = id.toLongLong(&ok, hexadecimal ? 16 : 10);
  return ok ? std::optional(number) : std::nullopt;
}

std::vector<TitleRecord> recordsOf(std::span<const MediaItem> items) {
  std::vector<TitleRecord> records(items.size());
  parallelFor(items.size(), [&](size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) records[i] = TitleRecord(items[i]);
  });
  return records;
}

/// "Inception 2010" is of 2010 when the list holds an "Inception" that is known to be.
std::vector<TitleRecord> withAdoptedYears(std::vector<TitleRecord> records,
                                          std::span<const MediaItem> items) {
  QHash<std::pair<QStringView, int>, QList<Index>> undated;
  for (Index i = 0; i < records.size(); ++i)
    if (const TitleRecord& film = records[i]; !film.year && film.trailingYear)
      undated[{film.folded, film.trailingYear}] << i;
  if (undated.isEmpty()) return records;

  QList<Index> adopters;
  for (Index i = 0; i < records.size(); ++i)
    if (records[i].year && items[i].kind == MediaKind::vod)
      adopters << undated.take({records[i].folded, records[i].year});
  parallelFor(adopters.size(), [&](size_t from, size_t to) {
    for (const Index i : Indices(adopters.constData() + from, to - from))
      records[i].adoptTrailingYear(items[i]);
  });
  return records;
}

/// Finds out which items of one list are versions of one title.
class Grouping {
public:
  explicit Grouping(std::span<const MediaItem> items)
      : _items(items), _records(withAdoptedYears(recordsOf(items), items)), _forest(_records),
        _hasNamesakes(items.size()) {
    const IndexLists sameKey = listsOfEqual(_records, &TitleRecord::key, [](const auto& record) {
      return std::optional(record.keyHash);
    });
    std::vector<Indices> keysOfSeveralYears;
    for (size_t key = 0; key < sameKey.size(); ++key) {
      if (hasSeveralYears(sameKey[key])) {
        keysOfSeveralYears.push_back(sameKey[key]);
        uniteByYear(sameKey[key]);
      } else {
        for (const Index i : sameKey[key]) _forest.unite(sameKey[key].front(), i);
      }
    }
    uniteByPoster();
    for (const Indices namesakes : keysOfSeveralYears) uniteUndated(namesakes);
    gatherSeasons();
  }

  IndexLists groups() { return _forest.groups(); }

  // Any number of threads may ask these about the `groups`.

  /// The versions that a card takes after.
  struct Models {
    Index first;     ///< Has the lowest id; gives the card all but its title.
    Index bestNamed; ///< Gives the title, and the cover if the first has none.
  };
  Models modelsOf(Indices members) const {
    Index first = members.front();
    for (const Index i : members.subspan(1))
      if (Quality::isLowerId(_items[i].id, _items[first].id)) first = i;
    Index bestNamed = first;
    for (const Index i : members)
      if (_records[i].nameScore > _records[bestNamed].nameScore) bestNamed = i;
    return {first, bestNamed};
  }

  bool hasCover(Indices members) const {
    const auto covered = [this](Index i) { return !_items[i].cover.isEmpty(); };
    if (std::ranges::all_of(members, covered)) return true;
    const auto [first, bestNamed] = modelsOf(members);
    return covered(first) || covered(bestNamed);
  }

  MediaItem representative(Indices members) const {
    const auto [first, bestNamed] = modelsOf(members);
    MediaItem card = _items[first];
    if (!card.raw.has("name")) card.raw.setText("name", card.name);
    card.name = titleOf(members, first, bestNamed);
    if (card.cover.isEmpty()) card.cover = _items[bestNamed].cover;
    addDates(card.raw, members);
    addTags(card.raw, members);
    return card;
  }

private:
  int yearOf(Indices members) const { return _forest.yearOfRoot(members.front()); }

  bool hasSeveralYears(Indices namesakes) const {
    int seen = 0;
    return std::ranges::any_of(namesakes, [&](Index i) {
      const int year = _records[i].year;
      if (!seen) seen = year;
      return year && year != seen;
    });
  }

  void uniteByYear(Indices namesakes) {
    QVarLengthArray<Index, 16> anchors;
    for (const Index i : namesakes) {
      _hasNamesakes[i] = true;
      if (!_records[i].year) continue;
      const auto anchor = std::ranges::find(anchors, _records[i].year,
                                            [this](Index other) { return _records[other].year; });
      if (anchor == anchors.end())
        anchors.append(i);
      else
        _forest.unite(*anchor, i);
    }
  }

  void uniteByPoster() {
    // More films than this behind one picture: it is a provider's placeholder.
    constexpr size_t mostFilmsOfAPoster = 12;
    const IndexLists samePoster =
        listsOfEqual(_records, &TitleRecord::poster, [](const TitleRecord& record) {
          return record.poster.isEmpty() ? std::nullopt : std::optional(qHash(record.poster));
        });
    for (size_t poster = 0; poster < samePoster.size(); ++poster) {
      const Indices films = samePoster[poster];
      if (films.size() > mostFilmsOfAPoster) continue;
      for (auto p = films.begin(); p != films.end(); ++p)
        for (auto q = p + 1; q != films.end(); ++q)
          if (_forest.find(*p) != _forest.find(*q) &&
              samePosterSameFilm(_records[*p].key, _records[*q].key))
            _forest.unite(*p, *q);
    }
  }

  void uniteUndated(Indices namesakes) {
    Index anchor = noIndex;
    for (const Index i : namesakes) {
      if (_forest.yearOfRoot(_forest.find(i))) continue;
      if (anchor == noIndex) anchor = i;
      _forest.unite(anchor, i);
    }
  }

  /// The key of a series, whichever season is listed.
  static QStringView seriesKey(const TitleRecord& record) {
    return QStringView(record.key).chopped(record.seasonMark.size());
  }

  void gatherSeasons() {
    for (const TitleRecord& record : _records)
      if (!record.seasonMark.isEmpty()) _seasons[seriesKey(record)] << record.seasonMark;
    if (_seasons.isEmpty()) return;
    for (const TitleRecord& record : _records)
      if (const auto series = _seasons.find(seriesKey(record)); series != _seasons.end())
        *series << record.seasonMark;
  }

  QString titleOf(Indices members, Index first, Index bestNamed) const {
    const int year = yearOf(members);
    const MediaItem& named = _items[bestNamed];
    QString title = TitleText::withoutConfirmedYear(
        TitleReading::of(named.name, named.kind == MediaKind::series), year);
    if (title.isEmpty()) title = _items[first].name;
    if (_items[first].kind == MediaKind::vod &&
        (_records[first].hasMarks || _records[bestNamed].hasMarks))
      title = titleWithMarks(std::move(title), _items[bestNamed], _items[first]);
    if (year && std::ranges::any_of(members, [this](Index i) { return _hasNamesakes[i]; }))
      title = u"%1 (%2)"_qs.arg(title, TitleText::yearText(year));
    if (const TitleRecord& record = _records[first]; !record.seasonMark.isEmpty())
      if (_seasons.value(seriesKey(record)).size() > 1) title += record.seasonMark;
    return title;
  }

  void addDates(RawFields& raw, Indices members) const {
    if (yearOf(members) && raw.text("year").isEmpty())
      raw.setText("year", TitleText::yearText(yearOf(members)));
    const auto releaseDate = [](const RawFields& fields) {
      return fields.firstText({"releaseDate", "releasedate"});
    };
    if (members.size() == 1 || !releaseDate(raw).isEmpty()) return;
    for (const Index i : members)
      if (const QString date = releaseDate(_items[i].raw); !date.isEmpty())
        return raw.setText("releaseDate", date);
  }

  void addTags(RawFields& raw, Indices members) const {
    int bestRank = 0;
    QStringList languages;
    QString ids;
    QStringList keptIds;
    for (const Index i : members) {
      bestRank = std::max(bestRank, _records[i].qualityRank);
      if (!_records[i].language.isEmpty()) languages << _records[i].language;
      if (members.size() > 1) ids.append(_items[i].id).append(u',');
      keptIds += _items[i].keptIds();
    }
    languages = TitleText::orderedLanguages(std::move(languages));

    raw.remove({"_q", "_lang", "_langs", "_ids"});
    if (bestRank > 0) raw.setText("_q", TitleText::qualityOfRank(bestRank));
    if (!languages.isEmpty()) {
      raw.setText("_lang", languages.front());
      raw.setText("_langs", languages.mid(0, 3).join(u" · "));
    }
    if (!ids.isEmpty()) raw.setText("_ids", QStringView(ids).chopped(1));
    if (!keptIds.isEmpty()) raw.setText("_also", keptIds.join(u','));
  }

  std::span<const MediaItem> _items;
  std::vector<TitleRecord> _records;
  Forest _forest;
  /// The item's key is shared by titles of several years, so its card must tell the year.
  std::vector<bool> _hasNamesakes;
  /// Of the series that the provider lists by season; one entry may be the whole series.
  QHash<QStringView, QSet<QString>> _seasons;
};

} // namespace

bool Quality::isLowerId(const QString& id, const QString& other) {
  const auto number = idAsNumber(id);
  const auto otherNumber = idAsNumber(other);
  return number && otherNumber ? number < otherNumber : id < other;
}

QList<VariantGroup> Quality::dedupe(QList<MediaItem> items, bool keepOrder) {
  const std::span<MediaItem> versions(items.data(), items.size());
  std::optional<Grouping> grouping(versions);
  const IndexLists groups = grouping->groups();
  std::vector<Index> order(groups.size());
  std::iota(order.begin(), order.end(), 0);
  if (!keepOrder)
    std::ranges::stable_partition(order, [&](Index i) { return grouping->hasCover(groups[i]); });

  QList<VariantGroup> cards(qsizetype(groups.size()));
  const auto forEachCard = [&, card = cards.data()](auto fill) {
    parallelFor(groups.size(), [&](size_t from, size_t to) {
      for (size_t place = from; place < to; ++place) fill(card[place], groups[order[place]]);
    });
  };
  forEachCard(
      [&](VariantGroup& card, Indices members) { card.item = grouping->representative(members); });
  grouping.reset(); // Its memory serves the versions.
  forEachCard([&](VariantGroup& card, Indices members) {
    card.versions.reserve(qsizetype(members.size()));
    for (const Index i : members) card.versions << std::move(versions[i]);
  });
  return cards;
}

QList<QList<qsizetype>> Quality::groupPositions(const QList<MediaItem>& items) {
  const IndexLists groups = Grouping({items.constData(), size_t(items.size())}).groups();
  QList<QList<qsizetype>> positions;
  for (size_t group = 0; group < groups.size(); ++group)
    positions.emplaceBack(groups[group].begin(), groups[group].end());
  return positions;
}
