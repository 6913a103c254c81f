#include "cards/title_card.h"

#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "curation/new_episodes.h"
#include "media/catalog_keys.h"
#include "media/kept_title.h"
#include "store/store.h"

namespace {

bool holdsAny(const QString& label, std::initializer_list<QStringView> words) {
  return std::ranges::any_of(
      words, [&](QStringView word) { return label.contains(word, Qt::CaseInsensitive); });
}

/// Of a series, episodes are watched.
bool isWatched(const MediaItem& item) {
  return item.kind == MediaKind::vod && Store::get().history().hasFinished(item);
}

bool isFlagged(const MediaItem& item) {
  return item.kind == MediaKind::series && NewEpisodes::get().isFlagged(item.name);
}

// In the other sources, a listed title's id means other titles.

/// A listed title as a source may list it today: it was put there before its provider gave new ids,
/// or afterwards.
QList<MediaItem> todayIn(const Source& source, const MediaItem& listed) {
  const MediaItem moved = Store::get().titleIds().today(source.id, listed);
  return moved.id == listed.id ? QList{listed} : QList{moved, listed};
}

bool isFavoriteAnywhere(const MediaItem& listed) {
  const Favorites& favorites = Store::get().favorites();
  return std::ranges::any_of(Store::get().sources().all(), [&](const Source& source) {
    return std::ranges::any_of(todayIn(source, listed), [&](const MediaItem& title) {
      return favorites.contains(title, source.id) &&
             std::ranges::any_of(favorites.items(source.id), [&](const MediaItem& favorite) {
               return KeptTitle::areOne(favorite, title);
             });
    });
  });
}

bool isWatchedAnywhere(const MediaItem& listed) {
  const WatchHistory& history = Store::get().history();
  const SourceList& sources = Store::get().sources();
  if (listed.kind != MediaKind::vod || !sources.current()) return false;
  // Of what the history has forgotten, only the id is known.
  return history.hasSeen(todayIn(*sources.current(), listed).first()) ||
         std::ranges::any_of(sources.all(), [&](const Source& source) {
           const QList<MediaItem> titles = todayIn(source, listed);
           return std::ranges::any_of(history.entries(source.id), [&](const WatchEntry& entry) {
             return entry.isFinished() && std::ranges::any_of(titles, [&](const MediaItem& title) {
                      return entry.id == title.id && KeptTitle::areOne(itemOf(entry), title);
                    });
           });
         });
}

} // namespace

TitleCard TitleCard::of(VariantGroup group, const QString& sourceId, QString caption) {
  TitleCard card{.group = std::move(group),
                 .sourceId = sourceId.isEmpty() ? Store::get().sources().currentId() : sourceId,
                 .caption = std::move(caption)};
  card.key = tileKey(card.sourceId, card.group.item.kind, card.group.item.id);
  return card.remarked();
}

TitleCard TitleCard::of(const MediaItem& item, const QString& sourceId) {
  return of(VariantGroup{item, {item}}, sourceId);
}

TitleCard TitleCard::ofList(const MediaItem& item) {
  TitleCard card{.key = itemKey(item) + u'|' + item.name, .group = {item, {item}}};
  card.isListed = true;
  return card.remarked();
}

TitleCard TitleCard::remarked() const {
  if (isListed) {
    TitleCard card = *this;
    card.favorite = isFavoriteAnywhere(group.item);
    card.watched = isWatchedAnywhere(group.item);
    card.newEpisode = isFlagged(group.item);
    return card;
  }
  const bool isOwn = !isOtherSource(sourceId);
  const Source* const other = isOwn ? nullptr : Store::get().sources().byId(sourceId);
  TitleCard card = *this;
  card.sourceLabel = other ? Store::get().sources().labelOf(*other) : QString();
  card.favorite = Store::get().favorites().contains(group.item, sourceId);
  card.watched = isOwn && isWatched(group.item);
  card.newEpisode = isOwn && isFlagged(group.item);
  return card;
}

bool TitleCard::isNew() const {
  constexpr qint64 week = 7 * 24 * 3600;
  const qint64 added = addedTs(group.item.raw);
  if (added < 1'000'000'000) return false;
  const qint64 age = Clock::nowMs() / 1000 - added;
  return age >= 0 && age < week;
}

QString TitleCard::language() const {
  const QString all = group.item.raw.text("_langs");
  return all.isEmpty() ? group.item.raw.text("_lang") : all;
}

bool TitleCard::hasMarks() const {
  return favorite || watched || newEpisode || !sourceLabel.isEmpty() || isNew() ||
         !quality().isEmpty() || !language().isEmpty();
}

QColor TitleCard::colorOfQuality(const QString& label) {
  if (holdsAny(label, {u"4K", u"UHD"})) return {0xFBBF24};
  return {holdsAny(label, {u"FHD", u"1080"}) ? 0x22D3EEU : 0x94A3B8U};
}

QColor TitleCard::colorOfLanguage(const QString& label) {
  if (holdsAny(label, {u"VOST"})) return {0xA78BFA};
  return {holdsAny(label, {u"VF", u"FR"}) ? 0x34D399U : 0x60A5FAU};
}

CardsModel::CardsModel(QObject* parent) : RowsModel(parent) {
  _gate.follow(Store::get(), {&Store::favoritesChanged, &Store::historyChanged},
               [this] { remark(); });
  _gate.follow(NewEpisodes::get(), {&NewEpisodes::flaggedChanged}, [this] { remark(); });
}

void CardsModel::show(const QList<VariantGroup>& groups) {
  std::vector<TitleCard> cards;
  cards.reserve(groups.size());
  for (const auto& group : groups) cards.push_back(TitleCard::of(group));
  show(std::move(cards));
}

void CardsModel::remark() {
  for (int row = 0; row < count(); ++row) update(row, at(row).remarked());
}
