/*
 * Holds the state of the trailer ring and what QML reads from it. The getters all derive from
 * `_films` and `_place`, so a change to either has to be followed by changed(), as moveTo() does.
 */
#pragma once

#include "base/turn.h"
#include "catalog/catalog_values.h"
#include "playback/screen/playback_visibility.h"
#include "trailers/trailer_playback.h"

#include <QQmlParserStatus>

/// The controller of `TrailerFeedScreen`: the pool's trailers in a ring. A film whose trailer can't
/// be found or played leaves it. Nothing plays while nobody can see it.
class TrailerFeed : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  Q_PROPERTY(TrailerPlayback* playback READ playback CONSTANT)
  /// A `MediaItem`.
  Q_PROPERTY(QVariant item READ item NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(bool hasFilm READ hasFilm NOTIFY changed)
  /// No trailer is left.
  Q_PROPERTY(bool exhausted READ isExhausted NOTIFY changed)
  Q_PROPERTY(bool favorite READ isFavorite NOTIFY favoriteChanged)

public:
  using QObject::QObject;

  // Nothing to do yet: the set-up needs the page around this object, which componentComplete()
  // looks up.
  void classBegin() override {}
  void componentComplete() override;

  Q_INVOKABLE void next() { step(1); }
  Q_INVOKABLE void previous() { step(-1); }
  Q_INVOKABLE void openFilm();
  Q_INVOKABLE void toggleFavorite();

  TrailerPlayback* playback() { return &_playback; }
  QVariant item() const { return QVariant::fromValue(film()); }
  QString title() const { return film().cardTitle(); }
  bool hasFilm() const { return !_films.isEmpty(); }
  // Before the films have come the list is empty too, so both conditions are needed to tell "none
  // left" from "still loading".
  bool isExhausted() const { return _isLoaded && !hasFilm(); }
  bool isFavorite() const;

signals:
  void changed();
  void favoriteChanged();

private:
  // Gives an empty item when there is no film, so the getters above may be read at any time.
  MediaItem film() const { return _films.value(_place).item; }
  void step(int direction);
  void dropFilm();
  void moveTo(qsizetype place);
  QCoro::Task<> play();
  void follow(bool visible);

  Cards _films;
  qsizetype _place = 0;
  // The way of the last step, 1 or -1; dropFilm() goes on in the same direction.
  int _direction = 1;
  // Where the current trailer was when it was hidden; moveTo() sets it back to 0 for another film.
  double _stoppedAt = 0;
  bool _isLoaded = false;
  TrailerPlayback _playback{TrailerPlayback::Role::Feature, this};
  PlaybackVisibility _visibility;
  Turn _playing;
  Turn _life;
};
