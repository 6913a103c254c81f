#pragma once

#include "catalog/catalog_values.h"
#include "downloads/download.h"
#include "media/episode.h"
#include "peers/household/household.h"
#include "playback/testing/player_stand_in.h"
#include "store/source.h"
#include "store/store.h"
#include "ui/testing/test_window.h"

#include <set>

/// Sentences such as "anna: "Heat" has a heart".
using Meanings = std::set<QString>;

/// Two people who keep on one panel everything that can be kept. They know its titles by their
/// names alone, as people do.
class KeptThings {
public:
  static inline const DemoHousehold::Size offered{.films = 120, .series = 16};

  /// The store's current source is that panel.
  explicit KeptThings(const Source& panel);

  /// Asks the panel for its lists on a new day, as the program does.
  void awakeOnANewDay();
  /// Keeps something of each kind on neighbouring titles, so that new ids are often the old
  /// ones of others.
  void keepEverything();
  /// Takes every third heart and place of a film away.
  void forgetSome();
  /// Gives every third title a heart, or takes it away where there is one. Twice changes nothing.
  void turnHearts(MediaKind kind);
  /// What the screens show beside each title and channel of today, and what plays from each row.
  Meanings now();
  /// The same once it no longer changes.
  Meanings settled();

private:
  using Episodes = QList<Episode>;

  Cards cards(MediaKind kind) const;
  QList<MediaItem> channels() const;
  Episodes episodesOf(const MediaItem& series) const;
  QString titleAt(const QString& url) const;
  QString titleOfFile(const QString& path) const;
  QString titleMarked(const QByteArray& mark) const;

  void watch(const VariantGroup& film, int second);
  void watch(const MediaItem& series, const Episode& episode, int second);
  void download(DownloadWish wish, bool isPaused);
  void keepFilm(const VariantGroup& film, int way, const QString& listId);
  void keepSeries(const MediaItem& series, int way, const QString& listId);
  void keepForAll(const QList<MediaItem>& channels);
  void keepOwn(const QList<MediaItem>& channels, int first);

  void tell(const QString& what) { _told.insert(_viewer + ": " + what); }
  void tellOfFilm(const VariantGroup& film);
  void tellOfSeries(const MediaItem& series);
  void tellOfChannels();
  void tellOfRows();

  const Source _panel;
  const DemoHousehold _offer{offered, QDateTime::currentDateTime()};
  Store& _store = Store::get();
  TestWindow _window;
  PlayerStandIn _player;
  QTemporaryFile _titlePage;
  QString _viewer;
  Meanings _told;
};
