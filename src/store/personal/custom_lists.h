#pragma once

#include "store/household.h"

/// The current profile's own lists, and the one list that the whole household shares.
///
/// Changes run one after the other and answer when they are on the disk. One that the disk rejects
/// is taken back and fails with `Storage`; lists that can't be read are never overwritten, and a
/// change of them fails with `Unreadable`.
class CustomLists {
public:
  explicit CustomLists(Household& home);

  /// As it is before anybody has changed it.
  static MediaList emptySharedList() {
    return {MediaList::sharedId, u"À voir ensemble"_qs, u"🏠"_qs};
  }

  /// The household's list first.
  QList<MediaList> all() const;
  bool contains(const QString& listId, const MediaItem& item) const;
  /// The films and series of all lists, each once; the household's last.
  QList<MediaItem> homeItems() const;

  QCoro::Task<Result<MediaList>> create(QString name, QString emoji);
  QCoro::Task<Result<>> rename(QString listId, QString name, std::optional<QString> emoji = {});
  /// The household's list stays.
  QCoro::Task<Result<>> remove(QString listId);
  QCoro::Task<Result<>> toggle(QString listId, MediaItem item);
  /// Puts those that are new in front, in their order.
  QCoro::Task<Result<>> addAll(QString listId, QList<MediaItem> items);

  /// Ends when the changes asked for so far have run.
  QCoro::Task<> idle() const { co_await Pending(_lastChange); }
  bool isIdle() const { return _lastChange.isResolved(); }

private:
  /// One profile's lists while they are changed, and the tombstones that the change is to leave.
  struct Draft {
    QString profileId;
    QList<MediaList> lists;
    bool isWhole = true;
    QStringList buried;
    QList<QStringList> revived;
    MediaList* find(const QString& listId);
  };

  Draft read(const QString& profileId) const;
  QCoro::Task<Result<>> change(QString listId, std::function<void(Draft&)> edit);
  QCoro::Task<Result<>> apply(QString profileId, bool shared, std::function<void(Draft&)> edit);
  QCoro::Task<Result<>> write(QString key, Json value);

  Household& _household;
  Pending<> _lastChange;
  qint64 _lastId = 0;
  Memo<QList<MediaList>> _lists;
  Memo<QList<MediaItem>> _homeItems;
};
