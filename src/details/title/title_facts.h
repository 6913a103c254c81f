#pragma once

#include "media/media_meta.h"
#include "metadata/tmdb_records.h"

#include <QObject>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

/// What provider and movie database tell of a title, put together so that nothing is said twice.
class TitleFacts : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a title's page")
  /// "7.4/10", "12+", and the running time with the genres: the movie database's chips.
  Q_PROPERTY(QString rating READ rating NOTIFY changed)
  Q_PROPERTY(QString age READ age NOTIFY changed)
  Q_PROPERTY(QStringList traits READ traits NOTIFY changed)
  /// For a `MetaBlock`: each a "label" and a "value".
  Q_PROPERTY(QVariantList columns READ columns NOTIFY columnsChanged)
  Q_PROPERTY(QString synopsis READ synopsis NOTIFY changed)
  Q_PROPERTY(QStringList keywords READ keywords NOTIFY changed)

public:
  struct Column {
    QString label;
    QString value;
    bool operator==(const Column&) const = default;
  };

  using QObject::QObject;

  void show(const TmdbDetail& detail);
  /// The provider's fields.
  void showInfo(const Json& info, const QString& otherPlot = {});
  /// The third column, which a film has for its running time and a series for its seasons.
  void showExtent(const Column& extent);

  const TmdbDetail& detail() const { return _detail; }
  const MediaMeta& meta() const { return _meta; }
  /// A video's id or address; the provider's goes first.
  QString trailer() const { return _trailer.isEmpty() ? _detail.trailer : _trailer; }

  QString rating() const;
  QString age() const;
  QStringList traits() const;
  QVariantList columns() const { return _columns; }
  QString synopsis() const { return _plot.isEmpty() ? _detail.overview : _plot; }
  QStringList keywords() const { return _detail.keywords; }

signals:
  void changed();
  void columnsChanged();

private:
  void arrangeColumns();

  TmdbDetail _detail;
  MediaMeta _meta;
  QString _plot;
  QString _trailer;
  Column _extent;
  QVariantList _columns;
};
