/*
 * Gathers what a backdrop tells about a title from two sources, the artwork lookup and the movie
 * database. `ImmersiveInfo` merges them, either from what is already known or by asking.
 * `TitleInfo` keeps that for one item: `setItem` shows known facts at once or starts `load`, and
 * `show` is the one place where the visible state changes. `_item` is the title wanted, while
 * `_about` is the one that `_info` belongs to, and they differ while a stale title stays up.
 * `_turn` makes answers for an earlier item void.
 */
#include "backdrop/immersive_info.h"

#include "artwork/logo_art.h"
#include "base/retry_round.h"
#include "media/quality.h"
#include "metadata/artwork_lookup.h"
#include "metadata/tmdb.h"
#include "ui/texts/format.h"
#include "ui/theme/palette.h"

namespace {

constexpr Millis lookupLimit = 8s;
constexpr Millis longestPending = 500ms;

bool canBeLookedUp(const MediaItem& item) {
  return Tmdb::isAvailable() && item.kind != MediaKind::live && !item.name.isEmpty();
}

bool needsWarming(const QString& logo) { return LogoArt::shows(logo) && !LogoArt::isWarm(logo); }

} // namespace

ImmersiveInfo ImmersiveInfo::of(const ArtworkResult& artwork, const TmdbDetail& detail) {
  QStringList facts{detail.year, detail.runtimeLabel()};
  if (detail.rating > 0) facts << u"★ "_qs + Format::decimal(detail.rating);
  facts << detail.genres.mid(0, 2);
  // Missing facts leave no gaps: with the year 2010, no runtime, a rating of 0 and three genres,
  // the list is "2010" and the first two genres.
  facts.removeAll(QString());
  return {.poster = artwork.poster,
          .backdrop = artwork.backdrop.isEmpty() ? detail.backdrop : artwork.backdrop,
          .logo = detail.logo,
          .overview = detail.overview,
          .facts = facts};
}

QCoro::Task<ImmersiveInfo> ImmersiveInfo::fetch(MediaItem item) {
  if (!canBeLookedUp(item)) co_return ImmersiveInfo();
  // Both lookups start before either is awaited, so together they take at most about 8 s, not 16.
  auto askedArtwork = withTimeout(Artwork::forItem(item), lookupLimit);
  auto askedDetail = withTimeout(Tmdb::tryMatchItem(item, true), lookupLimit);
  const auto artwork = co_await std::move(askedArtwork);
  const auto detail = co_await std::move(askedDetail);
  auto info = of(artwork.value_or(ArtworkResult()), detail ? detail->valueOr({}) : TmdbDetail());
  // Late means that a lookup ran out of time. An error that the database reported in time sets
  // only `failed`.
  info.isLate = !artwork || !detail;
  info.failed = info.isLate || !*detail;
  co_return info;
}

std::optional<ImmersiveInfo> ImmersiveInfo::known(const MediaItem& item) {
  // An empty info, not none: nothing will ever come for such an item, so `isReady` holds and
  // nobody waits for it.
  if (!canBeLookedUp(item)) return ImmersiveInfo();
  const auto artwork = Artwork::known(item);
  const auto detail = Tmdb::known(item);
  if (!artwork || !detail) return std::nullopt;
  return of(*artwork, *detail);
}

bool ImmersiveInfo::isReady(const MediaItem& item) {
  const auto info = known(item);
  return info && !needsWarming(info->logo);
}

TitleInfo::TitleInfo(QObject* parent) : QObject(parent) {
  connect(&C::get(), &C::changed, this, &TitleInfo::changed);
}

void TitleInfo::setItem(const MediaItem& item) {
  if (item.isSameTitle(_item) && item.name == _item.name && item.cover == _item.cover) return;
  _item = item;
  emit itemChanged();
  // Ends the turn of loads and retries still under way, so they can't overwrite the new item.
  _turn.end();
  if (const auto info = ImmersiveInfo::known(item); info && !needsWarming(info->logo))
    return show(*info, State::Settled);

  // With `_keepStale` the previous title stays up until the new one has loaded, unless there is
  // none yet.
  if (!_keepStale || _about.name.isEmpty()) {
    show({}, State::Pending);
    // Set after `show`, which stops this timer. If nothing has arrived after 500 ms, the state
    // turns from pending to late.
    _patience.once(longestPending, [this] { show({}, State::Late); });
  }
  detach(load());
}

QCoro::Task<> TitleInfo::load(bool waitsOn) {
  const auto wanted = _turn.now();
  const auto info = co_await ImmersiveInfo::fetch(_item);
  if (wanted() && LogoArt::shows(info.logo)) co_await LogoArt::warm(info.logo);
  // Asked again, because the item may have changed while the logo was warming.
  if (!wanted()) co_return;
  // A late answer is first followed by one more load straight away, with `waitsOn` false. Only if
  // that fails too, or the failure wasn't a matter of time, does the title wait for the next
  // retry.
  if (info.failed && !(info.isLate && waitsOn))
    onNextRetry(this, [this, wanted] {
      if (wanted()) detach(load());
    });
  show(info, State::Settled);
  if (info.isLate && waitsOn) detach(load(false));
}

void TitleInfo::show(ImmersiveInfo info, State state) {
  _patience.stop();
  // `_about` is compared as well: two titles may have equal info, and the name and cover must
  // still change.
  if (info == _info && state == _state && _about == _item) return;
  _about = _item;
  _info = std::move(info);
  _state = state;
  emit changed();
}

// Taken from `_about`, so that the name always matches the facts and pictures beside it.
QString TitleInfo::title() const { return Quality::cleanTitle(_about.name); }

QString TitleInfo::poster() const { return _info.poster.isEmpty() ? _about.cover : _info.poster; }

QString TitleInfo::logo() const { return C::isLight() ? QString() : _info.logo; }
