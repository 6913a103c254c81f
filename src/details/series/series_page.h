#pragma once

#include "details/series/season_list.h"
#include "details/series/series_versions.h"
#include "details/title/title_page.h"
#include "playback/ahead/preload.h"

/// The controller of `SeriesDetailScreen`.
class SeriesPage : public TitlePage {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(SeasonList* seasons READ seasons CONSTANT)
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  /// Why there are no episodes, where the provider tells.
  Q_PROPERTY(QString reason READ reason NOTIFY changed)
  /// Of the main button, which resumes, plays the next episode, waits, or tries again.
  Q_PROPERTY(QString playLabel READ playLabel NOTIFY changed)
  Q_PROPERTY(QString playIcon READ playIcon NOTIFY changed)
  /// There are summaries to make a recap from; and there is a story so far.
  Q_PROPERTY(bool offersRecap READ offersRecap NOTIFY changed)
  Q_PROPERTY(bool offersStory READ offersStory NOTIFY changed)
  Q_PROPERTY(bool seasonDownloaded READ isSeasonDownloaded NOTIFY changed)

public:
  enum Stage { Loading, Loaded, Empty, Failed };
  Q_ENUM(Stage)

  using TitlePage::TitlePage;

  Q_INVOKABLE void play();
  Q_INVOKABLE void playEpisode(int row);
  Q_INVOKABLE void reload() { detach(loadEpisodes()); }
  Q_INVOKABLE void showMore();
  Q_INVOKABLE void showEpisodeMenu(int row);
  Q_INVOKABLE void downloadEpisode(int row);
  Q_INVOKABLE void downloadSeason() { detach(download(std::nullopt)); }
  Q_INVOKABLE void showRecap();
  Q_INVOKABLE void showStory();

  SeasonList* seasons() { return &_seasons; }
  Stage stage() const { return _stage; }
  QString reason() const { return _reason; }
  QString playLabel() const;
  QString playIcon() const;
  bool offersRecap() const { return _tmdbId > 0; }
  bool offersStory() const { return offersRecap() && storyEnd(); }
  bool isSeasonDownloaded() const;

private:
  void open() override;
  void takeDetail(const TmdbDetail& detail) override;
  void refresh() override { _seasons.refresh(); }

  QCoro::Task<> loadEpisodes();
  QCoro::Task<> loadVersions();
  /// Decides what the main button would play.
  void aim();
  QCoro::Task<> wishPreload();
  void start(const Episode& episode, int seconds);
  /// One episode, or the selected season.
  QCoro::Task<> download(std::optional<Episode> episode);
  void mark(const QList<Episode>& episodes, bool seen);
  /// The episode before which a recap must stop; none at the very beginning.
  std::optional<EpisodeNumber> storyEnd() const;
  const EpisodeOrder& order() const { return _seasons.order(); }

  Stage _stage = Loading;
  QString _reason;
  int _tmdbId = 0;
  SeasonList _seasons{this};
  QList<SeriesVersion> _versions;
  std::optional<WatchEntry> _resume;
  std::optional<Episode> _next;
  PreloadWish _preload;
  Turn _wish;
};
