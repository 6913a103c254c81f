/*
 * Searches two stocks of programmes by normalised title: the short guides handed to `record`, and
 * an index built from the source's guide file. The public functions run on the caller's thread and
 * only pass jobs to one worker, where `ProgramFinder` does all reading and writing. `prepare`
 * builds the index ahead of time; otherwise the first search does. The index points into the guide
 * instead of copying it, so each job holds the guide for as long as it runs. `search` merges both
 * stocks, sorts them by start and drops repeats.
 */
#include "guide/search/epg_search.h"

#include "base/bounded_map.h"
#include "base/worker.h"
#include "guide/xmltv/xmltv_guide.h"
#include "media/catalog_keys.h"

#include <map>
#include <set>

namespace {

using EpgSearch::Hit;
using EpgSearch::Scope;

constexpr qsizetype mostHits = 30;
constexpr qsizetype mostRecordedChannels = 600;
constexpr qsizetype shortestQuery = 3;

/// Keeps what `normTitle` would take for an article: "Un été" holds "ete", and "Legends" "leg".
QString programKeyOf(const QString& title) { return normTitle(u'0' + title).sliced(1); }

/// The programmes of a guide file by title. Guides repeat themselves, so a search compares a small
/// part of the texts that a walk through the channels would.
class GuideTitles {
public:
  GuideTitles() = default;
  explicit GuideTitles(const std::shared_ptr<const StoredGuide>& guide) : _guide(guide) {
    // Keyed by the address of the title, not its text, so rows that share one stored title fall
    // together without comparing strings, and its key is normalised only once.
    std::unordered_map<const std::string_view*, size_t> places;
    for (auto channel = guide->channels.cbegin(); channel != guide->channels.cend(); ++channel)
      for (const StoredGuide::Row& row : channel.value()) {
        const auto [place, isNew] = places.try_emplace(row.title, _titles.size());
        if (isNew) _titles.push_back({programKeyOf(row.titleText()), {}});
        // Bare pointers into the guide, valid only while it lives. The index holds it weakly, so a
        // guide that was replaced can be freed.
        _titles[place->second].airings.push_back({&channel.key(), &row});
      }
  }

  bool isOf(const std::shared_ptr<const StoredGuide>& guide) const {
    return _guide.lock() == guide;
  }

  /// The caller keeps the guide alive.
  QList<Hit> earliest(const QString& key, qint64 now, const Scope& scope) const {
    // By the start in the guide, then by channel. Two airings on one channel with the same start
    // count as equal, so the set holds only one of them.
    const auto before = [](const Airing& one, const Airing& other) {
      return std::tie(one.row->start, *one.channelId) <
             std::tie(other.row->start, *other.channelId);
    };
    std::set<Airing, decltype(before)> best;
    for (const Title& title : _titles) {
      // Asked once per title rather than per airing. `front` always exists, since a title is
      // entered together with its first airing.
      if (!title.key.contains(key) || !scope.allows(title.airings.front().row->titleText()))
        continue;
      for (const Airing& airing : title.airings) {
        const bool isFull = std::ssize(best) == mostHits;
        // The shift is in minutes and the times in milliseconds: a shift of 60 moves the end by
        // 3,600,000.
        const qint64 end = airing.row->stop + 60'000LL * scope.shifts.value(*airing.channelId);
        // With 30 held, an airing that doesn't come before the last of them is passed over, which
        // spares the caller's `hasChannel` most of the questions. One that does makes 31, and the
        // last is dropped. `isFull` must be read before the insertion, or the 30th would already
        // push one out.
        if (end <= now || (isFull && !before(airing, *best.rbegin()))) continue;
        if (scope.hasChannel(*airing.channelId) && best.insert(airing).second && isFull)
          best.erase(std::prev(best.end()));
      }
    }
    QList<Hit> hits;
    for (const auto& [channelId, row] : best)
      hits.append({*channelId, row->program().shifted(scope.shifts.value(*channelId))});
    return hits;
  }

private:
  struct Airing {
    const QString* channelId;
    const StoredGuide::Row* row;
  };
  struct Title {
    QString key;
    std::vector<Airing> airings;
  };

  std::weak_ptr<const StoredGuide> _guide;
  std::vector<Title> _titles;
};

/// All that the worker owns.
class ProgramFinder {
public:
  void record(const QString& sourceId, const QString& channelId, const QList<EpgProgram>& list) {
    QList<Recorded> programs;
    for (const EpgProgram& program : list) programs.append({programKeyOf(program.title), program});
    // The limit is only used when the source is new; after that its existing map takes the list,
    // in place of an earlier one for the same channel.
    _seen.try_emplace(sourceId, mostRecordedChannels).first->second.put(channelId, programs);
  }

  void forget(const QString& sourceId) { _seen.erase(sourceId); }

  const GuideTitles& titlesOf(const std::shared_ptr<const StoredGuide>& guide) {
    // Only one index is kept, so searching another source's guide builds it afresh, and coming
    // back does so again.
    if (!_titles.isOf(guide)) _titles = GuideTitles(guide);
    return _titles;
  }

  QList<Hit> search(const QString& sourceId, const std::shared_ptr<const StoredGuide>& guide,
                    const QString& key, const Scope& scope) {
    const QDateTime now = Clock::now();
    // Recorded programmes go first, and the sort is stable: where both stocks have the same
    // programme, the recorded one stays and the one from the file is dropped as a repeat.
    QList<Hit> all = recorded(sourceId, key, now, scope);
    all += titlesOf(guide).earliest(key, now.toMSecsSinceEpoch(), scope);
    std::ranges::stable_sort(all, {}, [&](const Hit& hit) {
      // A programme without a valid start is sorted as if it began now.
      return (hit.program.start.isValid() ? hit.program.start : now).toMSecsSinceEpoch();
    });

    QList<Hit> hits;
    for (const Hit& hit : std::as_const(all)) {
      const auto isSame = [&](const Hit& other) {
        return other.channelId == hit.channelId && other.program.start == hit.program.start &&
               other.program.title == hit.program.title;
      };
      // Each hit is compared with at most 30 others, however many were found.
      if (hits.size() < mostHits && std::ranges::none_of(hits, isSame)) hits << hit;
    }
    return hits;
  }

private:
  struct Recorded {
    QString key;
    EpgProgram program;
  };

  QList<Hit> recorded(const QString& sourceId, const QString& key, const QDateTime& now,
                      const Scope& scope) const {
    QList<Hit> hits;
    const auto channels = _seen.find(sourceId);
    if (channels == _seen.end()) return hits;
    for (const auto& [channelId, programs] : channels->second)
      for (const auto& [titleKey, recorded] : programs) {
        if (!titleKey.contains(key)) continue;
        // Shifted before its end is compared, since lists are recorded without the shift. A
        // programme whose end isn't known is kept.
        const EpgProgram program = recorded.shifted(scope.shifts.value(channelId));
        if ((!program.end.isValid() || program.end > now) && scope.hasChannel(channelId) &&
            scope.allows(program.title))
          hits.append({channelId, program});
      }
    return hits;
  }

  std::map<QString, BoundedMap<QString, QList<Recorded>>> _seen;
  GuideTitles _titles; ///< of the guide that was searched last
};

// `finder` is touched only in jobs of `worker`, and so needs no lock. New code must reach it in
// the same way.
struct FinderThread {
  static FinderThread& get() {
    static auto& thread = *new FinderThread;
    return thread;
  }
  ProgramFinder finder;
  Worker worker{u"guide search"_qs};
};

} // namespace

void EpgSearch::record(const QString& sourceId, const QString& channelId,
                       const QList<EpgProgram>& programs) {
  // An empty list is ignored and doesn't wipe what was recorded for the channel before.
  if (sourceId.isEmpty() || channelId.isEmpty() || programs.isEmpty()) return;
  FinderThread::get().worker.post(
      [=] { FinderThread::get().finder.record(sourceId, channelId, programs); });
}

void EpgSearch::forget(const QString& sourceId) {
  FinderThread::get().worker.post([=] { FinderThread::get().finder.forget(sourceId); });
}

QCoro::Task<> EpgSearch::prepare(QString sourceId) {
  co_await XmltvGuide::instance().ensureLoaded(sourceId);
  // The guide is fetched on the calling thread, after the load, and the job's own pointer keeps it
  // alive while its titles are filed.
  co_await FinderThread::get().worker.run([guide = XmltvGuide::instance().loadedFor(sourceId)] {
    FinderThread::get().finder.titlesOf(guide);
  });
}

QCoro::Task<QList<Hit>> EpgSearch::search(QString sourceId, QString query, Scope scope) {
  const QString key = normTitle(query);
  // Measured after normalising, so what `normTitle` takes away doesn't count towards the three
  // letters.
  if (key.size() < shortestQuery) co_return QList<Hit>();
  const auto guide = XmltvGuide::instance().loadedFor(sourceId);
  co_return co_await FinderThread::get().worker.run(
      [=] { return FinderThread::get().finder.search(sourceId, guide, key, scope); });
}
