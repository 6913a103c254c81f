#pragma once

#include "cards/open_title.h"
#include "player/ending/film_end.h"
#include "player/ending/series_wrap.h"

class Playback;
class PlaybackEnding;
class PlayerControls;

/// Leads on from a title that has played to its end: which card lies over the picture, and what its
/// buttons do. A card has the keys, and the controls stay away while it is up.
class EndCards : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a PlayerSession")
  Q_PROPERTY(Card card READ card NOTIFY cardChanged)
  Q_PROPERTY(bool isUp READ isUp NOTIFY cardChanged)
  /// Seconds until what follows starts by itself; 0 when nothing will.
  Q_PROPERTY(int countdown READ countdown NOTIFY countdownChanged)
  Q_PROPERTY(int countdownStart READ countdownStart CONSTANT)
  /// Of the next episode, or of the second film.
  Q_PROPERTY(QString nextName READ nextName NOTIFY cardChanged)
  Q_PROPERTY(QString nextCover READ nextCover NOTIFY cardChanged)
  Q_PROPERTY(bool canGoBackToTouch READ canGoBackToTouch NOTIFY cardChanged)
  Q_PROPERTY(int episodeLimit READ episodeLimit NOTIFY cardChanged)
  /// A `SeriesWrap`.
  Q_PROPERTY(QVariant seriesWrap READ seriesWrap NOTIFY cardChanged)
  Q_PROPERTY(FilmEnd* film READ film CONSTANT)

public:
  enum Card { None, Next, AskIfWatching, Bedtime, DoubleFeature, FilmDone, SeriesDone };
  Q_ENUM(Card)

  EndCards(Playback& playback, PlaybackEnding& ending, PlayerControls& controls);

  /// The title begins: notes whether somebody has asked for it.
  void start();

  /// By the viewer's wish; a child whose episodes are used up goes to bed instead.
  Q_INVOKABLE void playNext() { moveOn(true); }
  Q_INVOKABLE void cancelNext();
  Q_INVOKABLE void keepGoing();
  Q_INVOKABLE void backToWhereAsleep();
  Q_INVOKABLE void startSecondFilm();
  Q_INVOKABLE void declineSecondFilm() { showFilmDone(); }
  Q_INVOKABLE void watchAgain();
  /// Takes a `TitleCard` of the film's ideas.
  Q_INVOKABLE void openIdea(const QVariant& card);

  Card card() const { return _card; }
  bool isUp() const { return _card != None; }
  int countdown() const { return _countdown; }
  static int countdownStart() { return 10; }
  QString nextName() const;
  QString nextCover() const;
  static bool canGoBackToTouch();
  static int episodeLimit();
  QVariant seriesWrap() const { return QVariant::fromValue(_seriesWrap); }
  FilmEnd* film() { return &_film; }

signals:
  void cardChanged();
  void countdownChanged();
  /// That title's page is to take the player's place.
  void titleChosen(const TitleRequest& title);
  /// The title is over, and no card belongs to it.
  void nothingFollows();

private:
  void onFinished();
  QCoro::Task<> offerNext();
  QCoro::Task<> goOnLive();
  void showSeriesDone();
  void showFilmDone();
  void moveOn(bool byUser);
  bool kidsStopHere();
  void someoneThere();
  void show(Card card);
  void countDown(std::function<void()> atZero);
  /// Only while it can be seen.
  void runCountdown();
  void stopCountdown();

  Playback& _playback;
  PlaybackEnding& _ending;
  PlayerControls& _controls;
  FilmEnd _film;
  SeriesWrap _seriesWrap;
  Card _card = None;
  int _countdown = 0;
  std::function<void()> _atZero;
  bool _secondFilmOffered = false;
  Timer _tick;
  Turn _offer;
};
