#pragma once

#include "media/media_item.h"
#include "store/records.h"

#include <QHash>

/// What is known of one version of a film, from its name and the provider's word on its stream.
struct VersionFacts {
  int height = 0;
  int width = 0;
  QString range; ///< "Dolby Vision", "HDR10", …
  QString codec; ///< "HEVC" or nothing
  QString lang;
  qint64 sizeBytes = 0; ///< an estimate
  QString tmdbId;

  /// `info` is the "info" object of `Catalog::vodInfo`, or null.
  static VersionFacts of(const MediaItem& version, const Json& info = {});

  /// 4 for 4K down to 1 for SD; 0 when neither stream nor `name` tell.
  int rankFor(const QString& name) const;
  /// "1080p · HEVC", else "Version 3" for the third. `name` is the version's `rawName`.
  QString headline(const QString& name, int index = 0) const;
  /// "MULTI · 5.0 GB"
  QString detail() const;
  /// Both in one line; empty when nothing is known.
  QString label(const QString& name) const;

  bool operator==(const VersionFacts&) const = default;

private:
  QString look(const QString& name) const;
};

/// The versions of one film with what is known of them, and the choice among them.
struct FilmVersions {
  QList<MediaItem> all;
  QHash<QString, VersionFacts> facts{}; ///< by version id; may lack some or all
  QString givenTmdbId{};                ///< the film's id in the movie database, when it is known

  /// The id that the versions agree on; empty when they don't.
  QString filmTmdbId() const;
  /// The provider has filed another film under the same title.
  bool isOtherFilm(const MediaItem& version) const;
  /// The versions to show, best first once something is known of them: none of another film, and
  /// one of those that look the same.
  QList<MediaItem> ranked() const;
  /// What the name of a version says of it, such as "1080p · MULTI".
  static QString labelOf(const MediaItem& version);
  /// The one of `shown` that stands for the version with this id.
  std::optional<MediaItem> shownVersionFor(const QString& id, const QList<MediaItem>& shown) const;
  /// The one of `shown` that stands for the version that was watched.
  std::optional<MediaItem> resumedVersion(const WatchEntry& entry,
                                          const QList<MediaItem>& shown) const;

private:
  QString versionKey(const MediaItem& version) const;
};
