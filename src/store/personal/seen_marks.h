#pragma once

#include "store/records.h"

#include <QSet>

/// The titles of a source that a profile has seen, and when:
/// {"series":{"12_1":[1735689600,"Dark — S1E1"]}}.
///
/// It has no limit, unlike the history, so what that forgets stays known here. The id of a film may
/// be that of an episode, too. Earlier versions stored the time alone, for they knew no names.
class SeenMarks {
public:
  /// The earliest versions stored a list of episodes.
  explicit SeenMarks(Json stored);
  const Json& toJson() const { return _marks; }

  QSet<QString> ids(MediaKind kind) const;
  /// Those in a stored text, without reading the marks themselves: there may be thousands.
  static QSet<QString> idsIn(const QString& stored, MediaKind kind);
  /// With their names, where these are known.
  QList<MediaItem> titles(MediaKind kind) const;
  /// In milliseconds since 1970, like that of a `WatchEntry`; 0 when it isn't marked.
  qint64 timeOf(MediaKind kind, const QString& id) const;
  /// The time of the newest mark.
  qint64 latest() const;
  /// An episode's name must tell its number.
  void add(const MediaItem& title, qint64 time);
  /// Those of the entries that were watched to the end; says whether there was any.
  bool addFinished(const QList<WatchEntry>& entries);
  void remove(MediaKind kind, const QString& id);

  /// The same marks under other ids. Of two that meet the later stays.
  [[nodiscard]] SeenMarks underIds(const std::function<QString(const MediaItem&)>& idOf) const;

private:
  Json _marks = Json::object();
};
