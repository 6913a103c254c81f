#pragma once

#include "account/sync/titles_apart.h"

/// Lays the cloud's document over a household: what either has is kept, unless it was deleted
/// since, and of two versions the later wins. Whatever can't be read is skipped. Any thread.
class CloudMerge {
public:
  struct Outcome {
    HouseholdCopy household;
    int historyRouted = 0;
    int historySkipped = 0; ///< cloud entries that belong to no source here
    /// The cloud lacks seen marks or parts of the diary: earlier versions push copies without them.
    bool isToBeCompleted = false;
  };

  /// All that is kept of each source, by its id.
  using Kept = QHash<QString, QList<KeptOfSource>>;
  static Outcome of(HouseholdCopy household, const Kept& kept, const Json& document);

private:
  using Entries = QList<WatchEntry>;

  CloudMerge(HouseholdCopy household, const Json& document);

  const Json& cloud(const char* member) const { return json::at(_document, member); }
  QStringList profilesWith(const Json& byProfile) const;
  QString firstProfileId() const;
  const Source* twinOf(const QString& cloudSourceId) const;
  const Source* sourceOf(const WatchEntry& entry) const;
  // The cloud's title, under the id that it has here.
  MediaItem placed(MediaItem title, const Source& source) const;
  WatchEntry placed(WatchEntry entry, const Source& source) const;

  void mergeSources();
  void mergeProfiles();
  void mergeFavorites();
  void mergeOlderFavorites();
  void mergeFavoritesOf(const Source& source, const Json& byProfile);
  void mergeSeen();
  void mergeDiaries();
  void mergeHistory();
  void mergeHistoryOf(const Source& source, const QString& profileId, const Entries& ofCloud);
  void mergeOffers();
  void mergeOffersOf(const Source& source, const QString& profileId, const Entries& ofCloud);
  void writeEntries(QLatin1StringView subject, const Source& source, const QString& profileId,
                    const Entries& entries);

  const Json& _document;
  const QList<Source> _cloudSources;
  HouseholdCopy _household;
  std::map<QString, TitlesApart> _titles; ///< what was kept here before, by source
  int _historyRouted = 0;
  int _historySkipped = 0;
  bool _isToBeCompleted = false;
};
