#pragma once

#include "store/records.h"
#include "store/source.h"
#include "store/storage/secure_store.h"
#include "store/sync/deletions.h"

/// The keys of what can be deleted. Other devices know them, so their form is fixed.
namespace Tomb {

enum Area : char { History = 'h', Favorite = 'f', UpNext = 'u', Seen = 's' };
/// A title may be deleted under either of two keys. The first means all logins at the host, and is
/// the one that earlier versions know; the last means this login, while another has the title too.
QStringList title(Area area, const Source& source, const QString& profileId, MediaKind kind,
                  const QString& id);
/// All seen marks of that login that are older.
QString allSeen(const QString& loginTag, const QString& profileId);
/// All of that login that the diary holds from before.
QString diary(const QString& loginTag, const QString& profileId);
/// The same on all devices, as a source's id isn't: its host, if it has one.
QString tagOf(const Source& source);
/// The same for one login of several at the host.
QString loginTagOf(const Source& source);
/// Whether they are two logins at one host.
bool areNeighbours(const Source& one, const Source& other);
/// With the host's tag, by which earlier versions meant it, unless `all` hold another login there.
QStringList loginTagsOf(const Source& source, const QList<Source>& all);
QString list(const QString& profileId, const QString& listId);
/// Here the first key means all titles of that id, and the last this one, while the list holds
/// another source's as well.
QStringList listItem(const QString& profileId, const QString& listId, const MediaItem& item);
QString profile(const QString& profileId);
QString source(const Source& source);

} // namespace Tomb

/// When something was deleted, and when it was added again, so that a merge with another device's
/// data brings back nothing that was removed here. Call `save` after a change.
class Tombstones {
public:
  Tombstones(Preferences& prefs, SecureStore& secure) : _prefs(prefs), _secure(secure) {}

  QCoro::Task<> load();
  /// Also forgets what is older than 180 days.
  void save();

  /// A burial is always later than the revival that it overrides, and the other way round. It is
  /// also later than `changedAt`, which a device whose clock is ahead may have written.
  void bury(const QString& key, qint64 changedAt = 0);
  void revive(const QString& key);
  void revive(const QStringList& keys);
  /// Takes the tombstone away and records nothing: for entries that carry their own time.
  void lift(const QStringList& keys);

  bool isDeleted(const QString& key) const { return _all.isDeleted(key); }
  /// Whether an entry of that time was deleted since.
  bool isTombstoned(const QString& key, qint64 updatedAt) const {
    return _all.isTombstoned(key, updatedAt);
  }
  // 0 when it never was.
  qint64 deletedAt(const QString& key) const { return _all.deleted.value(key); }
  qint64 deletedAt(const QStringList& keys) const;
  qint64 revivedAt(const QString& key) const { return _all.revived.value(key); }

  const Deletions& all() const { return _all; }
  void replaceAll(const Deletions& all);
  /// Leaves no trace of them, on the disk either.
  void clear();

private:
  Preferences& _prefs;
  SecureStore& _secure;
  Deletions _all;
  bool _isChanged = false;
  QString _savedOfSources;
};
