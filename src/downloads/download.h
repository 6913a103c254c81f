#pragma once

#include "base/json.h"
#include "store/store.h"

enum class DlStatus { queued, downloading, paused, done, failed };

/// What is to be downloaded or recorded.
struct DownloadWish {
  /// Names the record and its file, and is what the history knows it by.
  MediaItem item;
  QString sourceId;
  /// Empty where it is to be asked for when its turn comes.
  QString url;
  /// What the provider is asked for, where that isn't `item`: a film's version, a channel.
  std::optional<MediaItem> stream;
  /// The title's age rating, as far as it is known.
  QString certification;
  int minutes = 0; ///< that it lasts; 0 while unknown
  /// Who has asked for it.
  AgeGroup askedBy = Store::get().parental().ageGroup();
};

/// One film, episode or recording of the queue. It holds no secret: addresses carry the
/// `CredentialMarks` of their source, in memory too, so that they stay hidden when that is removed.
struct Download {
  QString id; ///< under which it is kept: see `TitleIds`
  QString sourceId;
  QString title;
  QString cover;
  QString url;
  QString filePath;
  MediaKind kind = MediaKind::vod;
  qint64 received = 0;
  qint64 total = 0; ///< 0 while unknown
  double speed = 0; ///< bytes per second
  DlStatus status = DlStatus::queued;
  /// Why it has failed, or what a running recording waits for.
  QString error;
  /// The stored form of what the provider is asked for while there is no `url`.
  Json stream;
  QString certification; ///< for the age limits of those who play it; empty while unknown
  int minutes = 0;       ///< that it should last; 0 while unknown
  QString unlockedFor;   ///< the profile for which an adult has let it through
  AgeGroup askedBy = AgeGroup::Adult;
  /// As its channel or title stood when it began: later nobody may be able to tell.
  std::optional<bool> isForAdults{};
  bool isOver = false; ///< a recording whose time has passed
  /// A recording that was broken off, or during which nothing came for a while.
  bool isIncomplete = false;

  /// With a file whose name `isTaken` has nothing against.
  static Download of(const DownloadWish& wish,
                     const std::function<bool(const QString& path)>& isTaken);
  Json toJson() const;
  /// None for a record that names no file of ours.
  static std::optional<Download> fromJson(const Json& value);

  QString idToday() const { return Store::get().titleIds().today(sourceId, kind, id); }
  QString key() const { return sourceId.isEmpty() ? id : sourceId + u'|' + id; }
  bool matches(const QString& otherId, const QString& otherSource) const {
    return idToday() == otherId &&
           (otherSource.isEmpty() || sourceId.isEmpty() || sourceId == otherSource);
  }
  bool isRecording() const { return id.startsWith(u"rec_"); }
  bool isUnderWay() const { return status == DlStatus::queued || status == DlStatus::downloading; }
  /// 0 to 1; 0 while the size is unknown.
  double progress() const;

  // With the source's login filled in, and the ids of today.
  /// Empty where it has to be asked for.
  QString address() const;
  MediaItem item() const;
  /// What it is a part of: an episode's series, else the item itself.
  MediaItem wholeTitle() const;
  MediaItem streamItem() const;
  /// Forgets an address that can't be kept without its login: it is then asked for anew.
  void setAddress(const QString& address);
};

/// Whether whoever is watching may see all that `asker` could ask for.
bool mayShareWith(AgeGroup asker);
/// The title of a recording as it may be announced: nobody is told what only older viewers may see.
QString announcedTitle(const QString& title, AgeGroup askedBy);

/// Where the files lie: the user's documents.
QString downloadsFolder();
