#pragma once

#include "media/media_item.h"
#include "store/preferences.h"

/// Where the kept titles are in their providers' lists of today.
///
/// Once or twice a year a provider makes his lists anew, and every title gets another id. What the
/// household keeps stays under the id that its title had when it was first kept: so it is the same
/// on all devices, in every backup and among the tombstones, whichever list a device has. Whoever
/// reads it asks here what that id is today, and whoever stores it under which one it is kept.
class TitleIds {
public:
  /// Ids of today by those under which titles are kept.
  using Ids = QHash<QString, QString>;

  explicit TitleIds(Preferences& prefs) : _prefs(prefs) {}

  /// An id that no title has (`idOfNone`) while the kept one isn't listed and its own id is another
  /// title's; and for an episode whose series has moved, until somebody has asked for that.
  QString today(const QString& sourceId, MediaKind kind, const QString& keptId) const;
  MediaItem today(const QString& sourceId, MediaItem kept) const;
  /// All that lead to a title of today, never none.
  QStringList keptIds(const QString& sourceId, MediaKind kind, const QString& id) const;
  /// Also those under which other devices may keep it. For a title without a name, the same.
  QStringList idsOnAllDevices(const QString& sourceId, const MediaItem& title) const;
  /// The one to store it under. Where its id is another kept title's, it gets one apart.
  QString keptIdFor(const QString& sourceId, MediaKind kind, const QString& id,
                    const QString& name);
  MediaItem toKeep(const QString& sourceId, MediaItem title);

  /// Those that have changed.
  const Ids& moved(const QString& sourceId, MediaKind kind) const;
  /// What a new list says of kept titles, also of those that have stayed.
  void learn(const QString& sourceId, MediaKind kind, const Ids& today);

  /// What titles are called that are kept by their id alone, such as a channel's volume.
  void noteName(const QString& sourceId, const MediaItem& item) { noteNames(sourceId, {item}); }
  void noteNames(const QString& sourceId, const QList<MediaItem>& items);
  /// Those of the JSON under `Keys::titleIds`. Any thread.
  static QList<MediaItem> namedIn(const Json& book, MediaKind kind);

  /// Grows with every change.
  quint64 revision() const { return _revision; }

  /// "1001'amen", for a title under whose id 1001 another one is kept.
  static QString apartId(MediaKind kind, const QString& id, const QString& name);
  /// The provider's own, from when the title was kept.
  static QString plainId(const QString& keptId);
  static QString idOfNone(const QString& keptId) { return u'~' + keptId; }

private:
  struct Book {
    quint64 revision = 0;
    std::map<MediaKind, Ids> today;
    std::map<MediaKind, QMultiHash<QString, QString>> kept;
  };
  const Book& bookOf(const QString& sourceId) const;
  QStringList knownIds(const QString& sourceId, MediaKind kind, const QString& id) const;
  bool isTaken(const QString& sourceId, MediaKind kind, const QString& id) const;

  Preferences& _prefs;
  mutable QHash<QString, Book> _books;
  quint64 _revision = 0;
};
