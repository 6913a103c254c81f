#pragma once

#include "details/title/title_artwork.h"
#include "details/title/title_facts.h"
#include "details/title/title_rails.h"
#include "playback/play_request.h"
#include "playback/screen/playback_visibility.h"
#include "store/source.h"
#include "store/title_in_use.h"

#include <QQmlParserStatus>

/// What the pages of a film and of a series have in common: pictures, facts and rails, the heart,
/// the trailer, and the age gate before the player.
class TitlePage : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  QML_UNCREATABLE("The base of FilmPage and SeriesPage")
  /// A `MediaItem`.
  Q_PROPERTY(QVariant item READ itemValue WRITE setItem NOTIFY itemChanged)
  Q_PROPERTY(TitleArtwork* artwork READ artwork CONSTANT)
  Q_PROPERTY(TitleFacts* facts READ facts CONSTANT)
  Q_PROPERTY(TitleRails* rails READ rails CONSTANT)
  Q_PROPERTY(bool isFavorite READ isFavorite NOTIFY changed)
  Q_PROPERTY(bool hasTrailer READ hasTrailer NOTIFY changed)

public:
  using QObject::QObject;

  Q_INVOKABLE virtual void toggleFavorite();
  Q_INVOKABLE virtual void showTrailer();

  QVariant itemValue() const { return QVariant::fromValue(_item); }
  void setItem(const QVariant& item);
  TitleArtwork* artwork() { return &_artwork; }
  TitleFacts* facts() { return &_facts; }
  TitleRails* rails() { return &_rails; }
  bool isFavorite() const;
  virtual bool hasTrailer() const { return !trailerAddress().isEmpty(); }

  void classBegin() override {}
  void componentComplete() final;

signals:
  void itemChanged();
  void changed();

protected:
  /// The page's properties are set, and `source` is known.
  virtual void open() = 0;
  /// The movie database knows the title, and `facts` has that.
  virtual void takeDetail(const TmdbDetail& detail) = 0;
  /// Something in the store has changed, the history for example.
  virtual void refresh() = 0;

  const MediaItem& item() const { return _item; }
  /// The one that was current when the page opened.
  const std::optional<Source>& source() const { return _source; }
  QString sourceId() const { return _source ? _source->id : QString(); }
  /// Says after a wait whether the page is still open.
  auto stillOpen() const { return _life.now(); }
  const PlaybackVisibility& visibility() const { return _visibility; }

  /// Empty when none is known, or none could be played.
  QString trailerAddress() const;
  void openTrailerAt(const QString& watchAddress) const;
  /// The way to the player: the age gate, then `ask` behind a spinner. `failure` is told when that
  /// gives no stream within `limit`.
  QCoro::Task<> launch(std::function<QCoro::Task<PlayRequest>()> ask, Millis limit,
                       QString failure);
  QCoro::Task<bool> passesAgeGate();

private:
  QCoro::Task<> loadDetail();
  void prefetchTrailer();

  TitleInUse _inUse;
  MediaItem _item;
  std::optional<Source> _source;
  TitleArtwork _artwork{this};
  TitleFacts _facts{this};
  TitleRails _rails{this};
  PlaybackVisibility _visibility;
  QString _prefetched;
  Timer _prefetchDelay;
  Turn _launch;
  Turn _life;
};
