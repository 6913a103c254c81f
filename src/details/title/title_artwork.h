#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "metadata/tmdb_records.h"

#include <QColor>
#include <QtQml/qqmlregistration.h>

/// The pictures and the colour of a title's page.
class TitleArtwork : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a title's page")
  Q_PROPERTY(QString logo READ logo NOTIFY changed)
  /// A logo may be about to come: the written title waits a moment, rather than flash.
  Q_PROPERTY(bool awaitsLogo READ awaitsLogo NOTIFY changed)
  /// The movie database's, for a title without a cover.
  Q_PROPERTY(QString poster MEMBER _poster NOTIFY changed)
  Q_PROPERTY(QString backdrop READ backdrop NOTIFY changed)
  /// It is known by now that there is none.
  Q_PROPERTY(bool lacksBackdrop READ lacksBackdrop NOTIFY changed)
  /// Transparent while there is none.
  Q_PROPERTY(QColor tint READ tint NOTIFY changed)

public:
  using QObject::QObject;
  ~TitleArtwork() override { close(); }

  /// With `lendsAccent`, the poster's colour lights the screens below, and becomes the accent if
  /// the user wishes that.
  void open(const MediaItem& title, bool lendsAccent);
  void show(const TmdbDetail& detail);
  void close();

  QString logo() const { return _logo; }
  bool awaitsLogo() const { return _logoWait.isActive(); }
  QString backdrop() const { return _backdrop; }
  bool lacksBackdrop() const {
    return _backdrop.isEmpty() && !awaitsLogo() && !_backdropWait.isActive();
  }
  QColor tint() const { return _tint; }

signals:
  void changed();

private:
  QCoro::Task<> loadBackdrop(MediaItem title);
  QCoro::Task<> loadTint(QString cover, bool lendsAccent);

  QString _logo;
  QString _poster;
  QString _backdrop;
  QColor _tint = Qt::transparent;
  bool _hasLentAccent = false;
  Timer _logoWait;
  Timer _backdropWait;
  Turn _life;
};
