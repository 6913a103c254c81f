#pragma once

#include "catalog/catalog_values.h"
#include "details/film/double_feature.h"
#include "details/film/film_rating.h"
#include "details/film/version_choice.h"
#include "details/title/title_page.h"
#include "playback/ahead/preload.h"
#include "trailers/trailer_playback.h"

struct Menu;
struct MenuRow;

/// The controller of `VodDetailScreen`.
class FilmPage : public TitlePage {
  Q_OBJECT
  QML_ELEMENT
  /// A `QList<MediaItem>`: the card's versions, where the opener knows them.
  Q_PROPERTY(QVariant variants MEMBER _variants NOTIFY itemChanged)
  /// Plays as soon as the versions are known.
  Q_PROPERTY(bool autoplay MEMBER _autoplay NOTIFY itemChanged)
  Q_PROPERTY(VersionChoice* versions READ versions CONSTANT)
  Q_PROPERTY(FilmRating* rating READ rating CONSTANT)
  Q_PROPERTY(DoubleFeature* doubleFeature READ doubleFeature CONSTANT)
  /// Plays behind the page once that has been left alone for a while.
  Q_PROPERTY(TrailerPlayback* autoTrailer READ autoTrailer CONSTANT)
  /// "Watch" or "Resume · 1h02".
  Q_PROPERTY(QString playLabel READ playLabel NOTIFY changed)
  /// How well it suits the profile's taste, in percent; 0 when that can't be told.
  Q_PROPERTY(int match MEMBER _match NOTIFY changed)
  Q_PROPERTY(bool infoLoading MEMBER _infoLoading NOTIFY changed)
  /// The name of another source that has the film in a better quality.
  Q_PROPERTY(QString betterSource READ betterSource NOTIFY changed)

public:
  static constexpr Millis autoTrailerDelay = 15s;

  using TitlePage::TitlePage;

  Q_INVOKABLE void play() { playFrom(resumePosition()); }
  Q_INVOKABLE void playDoubleFeature() { playFrom(0, _doubleFeature.companion()); }
  Q_INVOKABLE void showMore();
  Q_INVOKABLE void openBetterCopy();
  void toggleFavorite() override;
  void showTrailer() override;

  VersionChoice* versions() { return &_versions; }
  FilmRating* rating() { return &_rating; }
  DoubleFeature* doubleFeature() { return &_doubleFeature; }
  TrailerPlayback* autoTrailer() { return &_autoTrailer; }
  QString playLabel() const;
  QString betterSource() const;
  bool hasTrailer() const override;

private:
  void open() override;
  void takeDetail(const TmdbDetail& detail) override;
  void refresh() override;

  QCoro::Task<> loadInfo();
  void showInfo(const Json& info);
  QCoro::Task<> loadVersions();
  QCoro::Task<> lookUpTrailer();
  void armAutoTrailer();
  /// 0 where there is nothing to resume: a film that has played out begins anew.
  int resumePosition() const;
  /// The same, and 0 for a film that counts as watched, though its credits may be left.
  int unfinishedPosition() const;
  void playFrom(int seconds, const std::optional<VariantGroup>& then = {});
  QCoro::Task<PlayRequest> requestFor(int seconds, std::optional<VariantGroup> then) const;
  QCoro::Task<> wishPreload();
  Menu moreMenu();
  MenuRow downloadRow();
  QCoro::Task<> sendIfAllowed();
  QCoro::Task<> download();

  QVariant _variants;
  bool _autoplay = false;
  int _match = 0;
  bool _infoLoading = true;
  VersionChoice _versions{this};
  FilmRating _rating{this};
  DoubleFeature _doubleFeature{this};
  std::optional<SourcedCard> _betterCopy;
  TrailerPlayback _autoTrailer{TrailerPlayback::Role::Backdrop, this};
  Timer _autoTrailerWait;
  PreloadWish _preload;
  Timer _preloadWait;
};
