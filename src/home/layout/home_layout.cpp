/*
 * Reads and writes the order and the hidden rows of the current profile. Whatever order comes in,
 * stored or standard, passes through `completed`, which drops ids that have no row kind and adds
 * the kinds it lacks. Callers can thus count on each kind having a place.
 */
#include "home/layout/home_layout.h"

#include "home/rows/row_makers.h"
#include "store/store.h"

namespace {

const QStringList usualOrder{
    "hero",     "continue", "heroes", "top10",       "because",   "recentchannels", "favchannels",
    "surprise", "nudge",    "mylist", "recentadded", "gems",      "weekend",        "recos",
    "sports",   "tonight",  "saga",   "collection",  "nostalgia", "genres",         "explore"};

} // namespace

HomeLayout HomeLayout::standard() { return {.order = completed(usualOrder)}; }

HomeLayout HomeLayout::stored() {
  const Settings& settings = Store::get().settings();
  const QString profile = Store::get().profiles().currentId();
  HomeLayout layout{completed(json::texts(settings.get(setting::homeOrder.of(profile)))),
                    json::texts(settings.get(setting::homeHidden.of(profile)))};
  // Comes after the order is completed, so a hidden id goes only when the order has no such row.
  layout.hidden.removeIf([&](const QString& id) { return !layout.order.contains(id); });
  return layout;
}

void HomeLayout::store() const {
  Settings& settings = Store::get().settings();
  const QString profile = Store::get().profiles().currentId();
  settings.set(setting::homeOrder.of(profile), Json(order));
  settings.set(setting::homeHidden.of(profile), Json(hidden));
}

QStringList HomeLayout::completed(const QStringList& wished) {
  QStringList order = wished;
  order.removeDuplicates();
  order.removeIf([](const QString& id) { return !homeRowKind(id); });
  // An empty or wholly unknown order falls back to the usual one.
  if (order.isEmpty()) order = usualOrder;

  QString before;
  for (const HomeRowKind& kind : homeRowKinds()) {
    // A lacking kind goes right behind the one before it in the list of kinds: with kinds A, B, C,
    // the order "C, A" becomes "C, A, B". A lacking first kind goes to the end.
    if (!order.contains(kind.id))
      order.insert(before.isEmpty() ? order.size() : order.indexOf(before) + 1, kind.id);
    before = kind.id;
  }
  return order;
}

QString HomeLayout::labelOf(const QString& id) {
  const HomeRowKind* const kind = homeRowKind(id);
  return kind ? kind->label() : QString();
}
