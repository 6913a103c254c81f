#include "media/kept_title.h"

#include "media/quality.h"
#include "media/title_reading.h"

#include <algorithm>

namespace {

TitleReading readingOf(const MediaItem& item, const QString& name) {
  return TitleReading::of(name, item.kind == MediaKind::series);
}

bool hasSameName(const VariantGroup& card, const MediaItem& kept) {
  // "Dark Saison 1" and "Dark (S01)"
  if (readingOf(card.item, card.item.name)
          .title.compare(readingOf(kept, kept.name).title, Qt::CaseInsensitive) == 0)
    return true;
  const QString year = u" (%1)"_qs.arg(Quality::yearOf(card.item)); // a playlist's names lose it
  return std::ranges::any_of(card.versions, [&](const MediaItem& version) {
    return Quality::isReadingOf(kept.name, version.rawName() + year);
  });
}

} // namespace

QString KeptTitle::seasonOf(const MediaItem& item) {
  return item.kind == MediaKind::series ? readingOf(item, item.rawName()).season : QString();
}

QString KeptTitle::partOf(const MediaItem& item) {
  return Quality::episodeTag(item.rawName()).seq.join(u' ');
}

bool KeptTitle::canBeEqual(const QString& one, const QString& other) {
  return one.isEmpty() || other.isEmpty() || one == other;
}

bool KeptTitle::isStill(const VariantGroup& card, const MediaItem& kept) {
  return Quality::mayBeOfOneYear(card, kept) && canBeEqual(seasonOf(card.item), seasonOf(kept)) &&
         canBeEqual(partOf(card.item), partOf(kept)) &&
         (kept.name.isEmpty() || hasSameName(card, kept));
}

bool KeptTitle::areOne(const MediaItem& one, const MediaItem& other) {
  return one.isSameTitle(other) &&
         (one == other || isStill({one, {one}}, other) || isStill({other, {other}}, one));
}

bool KeptTitle::areNamesakesOfOneYear(const MediaItem& one, const MediaItem& other) {
  if (one.kind != other.kind || one.name.compare(other.name, Qt::CaseInsensitive) != 0)
    return false;
  const QString year = Quality::yearOf(one);
  return year.isEmpty() ? one.writtenName() == other.writtenName() : year == Quality::yearOf(other);
}

bool KeptTitles::contains(const MediaItem& item) const {
  for (auto known = _byId.constFind(item.id); known != _byId.cend() && known.key() == item.id;
       ++known)
    if (_origin == OneSource ? known->isSameTitle(item) : KeptTitle::areOne(*known, item))
      return true;
  return false;
}

bool KeptTitles::add(const MediaItem& item) {
  if (contains(item)) return false;
  _byId.insert(item.id, item);
  return true;
}
