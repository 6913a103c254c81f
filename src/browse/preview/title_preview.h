#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "cards/title_card.h"
#include "media/media_meta.h"

#include <QColor>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// The title that the focus or the mouse last rested on, with what its provider tells of it.
/// Nobody is asked about a title that was only passed.
class TitlePreview : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(bool hasTitle READ hasTitle NOTIFY titleChanged)
  /// A `MediaItem`.
  Q_PROPERTY(QVariant item READ itemValue NOTIFY titleChanged)
  /// Out of ten, "7.2"; empty when there is none.
  Q_PROPERTY(QString rating READ rating NOTIFY titleChanged)
  /// Release date and length.
  Q_PROPERTY(QString facts READ facts NOTIFY changed)
  Q_PROPERTY(QString genre READ genre NOTIFY changed)
  Q_PROPERTY(QString plot MEMBER _plot NOTIFY changed)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  /// Of the last poster that had one; transparent before.
  Q_PROPERTY(QColor tint MEMBER _tint NOTIFY tintChanged)

public:
  static constexpr Millis rest{280};

  using QObject::QObject;

  /// The focus has come to this title.
  Q_INVOKABLE void passCard(const TitleCard& card);
  /// The same for one of the current source.
  Q_INVOKABLE void pass(const MediaItem& item);
  /// Shows it at once, unless there is a title already.
  void seed(const TitleCard& card);

  bool hasTitle() const { return !_item.id.isEmpty(); }
  MediaItem item() const { return _item; }
  QString rating() const;
  QString facts() const;
  QString genre() const { return _meta.genre; }

signals:
  void titleChanged();
  void changed();
  void tintChanged();

private:
  QVariant itemValue() const { return QVariant::fromValue(_item); }
  void pass(const MediaItem& item, const QString& sourceId);
  void show(const MediaItem& item, const QString& sourceId);
  QCoro::Task<> askProvider();
  QCoro::Task<> findTint();

  MediaItem _item;
  QString _sourceId; ///< empty for a title of a list, which may be of any
  MediaMeta _meta;
  QString _plot;
  bool _loading = false;
  QColor _tint = Qt::transparent;
  Timer _previewTimer;
  Turn _turn;
};
