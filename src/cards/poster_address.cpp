#include "cards/poster_address.h"

#include "base/retry_round.h"
#include "metadata/artwork_lookup.h"
#include "metadata/tmdb.h"

namespace {

constexpr qsizetype mostDeadCovers = 4000;

QSet<QString>& deadCovers() {
  static QSet<QString> covers;
  return covers;
}

} // namespace

void PosterAddress::setItem(const MediaItem& item) {
  if (item.isSameTitle(_item) && item.name == _item.name && item.cover == _item.cover) return;
  _turn.end();
  _item = item;
  _cover = deadCovers().contains(item.cover) ? QString() : item.cover;
  _found.clear();
  _failed.clear();
  _isAsked = false;
  if (_cover.isEmpty()) detach(lookUp());
  emit itemChanged();
  emit changed();
}

void PosterAddress::setFallback(const QString& fallback) {
  if (std::exchange(_fallback, fallback) != fallback) emit changed();
}

QString PosterAddress::url() const {
  QStringList candidates{_cover, _found, _fallback};
  candidates.removeAll(QString());
  for (const auto& address : candidates)
    if (!_failed.contains(address)) return address;
  return candidates.value(0); // the picture goes on trying, should the network come back
}

QString PosterAddress::icon() const {
  if (_item.kind == MediaKind::live) return u"live_tv"_qs;
  return _item.kind == MediaKind::series ? u"tv"_qs : u"movie"_qs;
}

void PosterAddress::noteFailed(const QString& address, bool mayReturn) {
  if (!_failed.contains(address)) _failed << address;
  if (address == _cover && !mayReturn) {
    if (deadCovers().size() > mostDeadCovers) deadCovers().clear();
    deadCovers() << std::exchange(_cover, {});
  }
  if (!_isAsked) detach(lookUp());
  emit changed();
}

QCoro::Task<> PosterAddress::lookUp() {
  _isAsked = true;
  if (!Tmdb::isAvailable() || _item.kind == MediaKind::live || _item.name.isEmpty()) co_return;
  const auto wanted = _turn.now();
  const auto artwork = co_await Artwork::forItem(_item);
  if (!wanted()) co_return;
  if (!artwork.poster.isEmpty()) {
    _found = artwork.poster;
    emit changed();
  } else if (!Artwork::known(_item)) {
    onNextRetry(this, [this, wanted] {
      if (wanted()) detach(lookUp());
    });
  }
}
