/*
 * Fills two lists, categories and the channels of the selected one, and closes its page with the
 * channel chosen. The constructor shows the fixed entries at once and starts `load`, which adds
 * the provider's categories and makes a first selection. Each selection runs `loadChannels`;
 * typing only filters what is already loaded. Both loaders suspend, so they take a token
 * beforehand and check it after each wait, before they touch the picker again.
 */
#include "multiscreen/channel_picker.h"

#include "arranger/arranged_categories.h"
#include "base/worker.h"
#include "sources/human_error.h"
#include "store/store.h"
#include "ui/pages/page.h"
#include "ui/texts/i18n.h"

namespace {

// These two share the key space of category ids, and so a real category must never have either as
// its id.
const QString favoritesKey = u"__fav__"_qs;
const QString allKey = u"__all__"_qs;

Catalog watchedCatalog() {
  const Source* source = Store::get().sources().current();
  return Catalog(source ? *source : Source());
}

/// How the user has arranged the categories of live TV doesn't count here.
Audience pickingAudience() { return Audience::current().includingHidden(); }

// Takes its arguments by value, because a coroutine's references could dangle once it is
// suspended.
QCoro::Task<Result<QList<MediaItem>>> channelsUnder(Catalog catalog, QString key) {
  if (key == favoritesKey)
    co_return co_await catalog.keptChannels(pickingAudience(),
                                            Store::get().favorites().liveChannels());
  co_return co_await catalog.streams(MediaKind::live, pickingAudience(),
                                     key == allKey ? QString() : key);
}

} // namespace

ChannelPicker::ChannelPicker(QObject* parent)
    : QObject(parent), _catalog(watchedCatalog()), _selected(allKey) {
  showCategories({});
  detach(load());
}

QCoro::Task<> ChannelPicker::load() {
  const auto alive = _life.now();
  const auto untouched = _selection.now();
  const auto answer = co_await _catalog.categories(MediaKind::live);
  // The wait can outlast the picker, so this check must precede any use of a member.
  if (!alive()) co_return;

  const Audience viewer = pickingAudience();
  // A failure counts as no categories; the fixed entries remain and "All channels" gets selected.
  QList<Category> categories = answer.valueOr({});
  if (viewer.isRestricted()) categories = viewer.permitted(categories);
  showCategories(categories);
  // A selection made during the wait stands; only the list of categories is renewed.
  if (!untouched()) co_return;
  if (!Store::get().favorites().liveChannels().isEmpty())
    select(favoritesKey);
  else
    select(categories.isEmpty() ? allKey : categories.first().id);
}

QCoro::Task<> ChannelPicker::loadChannels(QString key) {
  // Makes the tokens of earlier selections stale, so a slow answer for a previous category can't
  // replace the newer one.
  const auto wanted = _selection.next();
  _selected = key;
  _loading = true;
  _items = QList<MediaItem>();
  _names = {};
  showChannels();
  auto items = co_await channelsUnder(_catalog, key);
  if (!wanted()) co_return;

  const ChannelPrefs prefs = Store::get().arrangements().channelPrefs();
  // Hidden channels go before the names are indexed, because the index refers to channels by their
  // place in this very list.
  if (items) *items = prefs.visible(*items);
  const auto names = co_await inBackground(
      [channels = items.valueOr({}), prefs] { return ChannelNames(channels, prefs.names()); });
  if (!wanted()) co_return;
  // Items and names must change together, with no wait between: `showChannels` uses places found
  // in `_names` to index `_items`, and a mismatch could reach past the end.
  _items = items;
  _names = names;
  _loading = false;
  showChannels();
  emit arrived();
}

void ChannelPicker::setQuery(const QString& query) {
  _query = query;
  showChannels();
}

void ChannelPicker::choose(const QString& channelId) {
  const QList<MediaItem> items = _items.valueOr({});
  const auto chosen = std::ranges::find(items, channelId, &MediaItem::id);
  if (chosen != items.end()) Page::of(this)->close(QVariant::fromValue(*chosen));
}

void ChannelPicker::showCategories(const QList<Category>& categories) {
  std::vector<PickerRow> rows{{favoritesKey, I18n::l("Favoris", "Favorites")}};
  for (const Category& category : categories) rows.push_back({category.id, shownName(category)});
  rows.push_back({allKey, I18n::l("Toutes les chaînes", "All channels")});
  _categories.show(std::move(rows));
}

void ChannelPicker::showChannels() {
  const ChannelPrefs prefs = Store::get().arrangements().channelPrefs();
  const QList<MediaItem> items = _items.valueOr({});
  std::vector<PickerRow> rows;
  const auto show = [&](const MediaItem& channel) {
    rows.push_back({channel.id, prefs.nameOf(channel), channel.name, channel.cover});
  };
  // A blank query lists everything in the loaded order; otherwise the rows follow the order in
  // which `find` returns the places.
  if (_query.trimmed().isEmpty())
    std::ranges::for_each(items, show);
  else
    for (const qsizetype place : _names.find(_query)) show(items[place]);
  _channels.show(std::move(rows));
  emit changed();
}

QString ChannelPicker::emptyText() const {
  // Silent while loading or while rows are shown. After that a failure comes first, and the hint
  // about favorites appears only if there are none at all, not when a query matches none of them.
  if (_loading || _channels.count() > 0) return {};
  if (!_items) return humanError(_items.failure());
  return _selected == favoritesKey && _items->isEmpty()
             ? I18n::l("Aucune chaîne en favori.", "No favorite channels yet.")
             : I18n::l("Aucune chaîne", "No channels");
}
