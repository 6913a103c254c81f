#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "media/media_item.h"

#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// Which picture stands for a title: its own cover, else the poster that the artwork service
/// finds, else `fallback`. A cover that a server refused is skipped everywhere from then on.
class PosterAddress : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `MediaItem`.
  Q_PROPERTY(QVariant item READ item WRITE setItem NOTIFY itemChanged FINAL)
  Q_PROPERTY(QString fallback READ fallback WRITE setFallback NOTIFY changed FINAL)
  /// Empty when there is none.
  Q_PROPERTY(QString url READ url NOTIFY changed FINAL)
  /// The pictogram of the item's kind.
  Q_PROPERTY(QString icon READ icon NOTIFY itemChanged FINAL)

public:
  using QObject::QObject;

  QVariant item() const { return QVariant::fromValue(_item); }
  void setItem(const QVariant& item) { setItem(item.value<MediaItem>()); }
  void setItem(const MediaItem& item);
  QString fallback() const { return _fallback; }
  void setFallback(const QString& fallback);
  QString url() const;
  QString icon() const;

  /// As `NetImage::loadFailed` tells it.
  Q_INVOKABLE void noteFailed(const QString& address, bool mayReturn);

signals:
  void itemChanged();
  void changed();

private:
  QCoro::Task<> lookUp();

  MediaItem _item;
  QString _cover; ///< empty when it is dead
  QString _found;
  QString _fallback;
  QStringList _failed;
  bool _isAsked = false;
  Turn _turn;
};
