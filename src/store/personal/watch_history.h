#pragma once

#include "store/household.h"
#include "store/personal/diary.h"
#include "store/personal/seen_marks.h"

/// What the current profile has watched, which episodes it is offered next, and what it has seen.
/// Without a source id the current source is meant; without a source all is empty.
class WatchHistory {
public:
  static constexpr qsizetype mostEntries = 100;
  static constexpr qsizetype mostOffers = 30;

  explicit WatchHistory(Household& home) : _household(home), _diary(home) {}

  /// Takes out what is too many for a list, which has the newest first. In its older half titles
  /// that were watched to the end go before others: they stay known as seen, a place to resume is
  /// lost.
  static QList<WatchEntry> takeSurplus(QList<WatchEntry>& entries, qsizetype most);

  /// Newest first, at most 100.
  QList<WatchEntry> entries(const QString& sourceId = {}) const;
  /// Newest first, at most 30, one per series.
  QList<WatchEntry> upNextOffers(const QString& sourceId = {}) const;
  /// Marked as seen, or watched to the end so long ago that the entries no longer hold it.
  QSet<QString> seenIds(MediaKind kind, const QString& sourceId = {}) const;

  /// The newest entry of that id, of any kind.
  std::optional<WatchEntry> resumeFor(const QString& itemId, const QString& sourceId = {}) const;
  /// Watched to the end, or marked as seen. Ids of films and episodes may be equal.
  QSet<QString> finishedIds(MediaKind kind, const QString& sourceId = {}) const;
  /// The same for episodes, by `EpisodeItem::keyOf`.
  QSet<QString> finishedEpisodes(const QString& sourceId = {}) const;
  /// Any version of the film, or any episode of the series.
  bool hasFinished(const MediaItem& title) const;
  /// The same by the marks of `seenIds` alone.
  bool hasSeen(const MediaItem& title, const QString& sourceId = {}) const;
  /// Titles that were begun and not finished, with the offers; newest first.
  QList<WatchEntry> continueWatching(const QString& sourceId = {}) const;
  QList<WatchEntry> continueWatchingAll() const;

  /// To be told before a playback saves for the first time: what was watched to the end stays known
  /// as seen, however far it gets now. Of the title, id, kind and source are enough.
  void keepFinished(const WatchEntry& title, const QSet<QString>& otherVersions = {});
  /// In the entry's source. Other versions of the title give way to it. `watchedSeconds` are those
  /// since the last save. Notifies nobody, since a player is on screen: see
  /// `StoreEvents::notifyAfterPlayback`.
  void saveProgress(WatchEntry entry, const QSet<QString>& otherVersions = {},
                    qint64 watchedSeconds = 0);
  /// Does nothing for an episode that was begun or seen.
  void saveUpNext(WatchEntry entry, const QString& sourceId, bool notify);
  /// Films or episodes, all of one kind.
  void markSeen(const QList<MediaItem>& titles, bool seen);
  /// For a title that is only offered, this dismisses the offer.
  void remove(const QString& itemId, MediaKind kind, const QString& sourceId = {});
  /// For episodes that played on while the viewer slept.
  void forgetEpisodes(const QList<std::pair<QString, MediaKind>>& watched,
                      const QStringList& offerIds, const QString& sourceId = {});
  /// History, offers, seen marks, recent channels, and what the diary has of the source.
  void clear();

private:
  using Entries = QList<WatchEntry>;
  struct List {
    Entries entries;                   ///< under the ids of today
    QHash<QString, QString> storedIds; ///< by `itemKey`: what is stored keeps its id
  };
  struct Seen {
    SeenMarks marks;
    QHash<QString, QString> storedIds; ///< as in `List`, but none while no title has moved
  };
  enum class Offer { Used, Dismissed };

  const Source* sourceOf(const QString& id) const;
  List entriesOf(const Source& source) const;
  List offersOf(const Source& source) const;
  List withIdsOfToday(const Source& source, Entries entries) const;
  /// Whether any of its titles has another id than when it was kept.
  bool hasMoved(const Source& source) const;
  Seen seenOf(const Source& source) const;
  void write(const Source& source, const Seen& seen);
  void write(QLatin1StringView subject, const Source& source, Entries entries);
  void removeEntries(const Source& source, const std::function<bool(const WatchEntry&)>& matches);
  void dropOffer(const Source& source, const QString& id, Offer why);
  void bury(Tomb::Area area, const Source& source, const MediaItem& title, qint64 changedAt = 0);
  void finish(Push when);

  Household& _household;
  Diary _diary;
  mutable QHash<QString, Memo<List>> _lists;
  mutable QHash<QString, Memo<QSet<QString>>> _seen;
  mutable std::map<std::pair<MediaKind, QString>, Memo<QSet<QString>>> _finished;
  mutable QHash<QString, Memo<QSet<QString>>> _finishedEpisodes;
  Memo<Entries> _continueAll;
};
