/*
 * Turns the stored lists into card summaries and, while none of them has a title to show, offers a
 * top ten of films instead. Changes of the store, the remembered titles or the language all lead
 * to the same reload, which reads the lists anew and replaces the rows. A reload waits between
 * lists, so another can start before it ends; the turn taken at its start decides whether its
 * result may still be shown.
 */
#include "library/lists/list_shelf.h"

#include "catalog/remembered.h"
#include "curation/top_ten.h"
#include "library/lists/list_dialogs.h"
#include "lists/add_to_list.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

// Live channels go before the count is made, so two films and one channel read "2 titles", and a
// list of channels alone reads as empty.
ListSummary summaryOf(const MediaList& list, QList<MediaItem> items) {
  items.removeIf([](const MediaItem& item) { return item.kind == MediaKind::live; });
  QString line = items.isEmpty() ? I18n::l("Vide", "Empty")
                                 : I18n::counted(items.size(), I18n::l("%1 titre", "%1 title"),
                                                 I18n::l("%1 titres", "%1 titles"));
  if (list.id == MediaList::sharedId) line = I18n::l("Foyer", "Household") + u" · "_qs + line;
  return {list.id, listName(list), list.emoji, line, items.mid(0, 3)};
}

} // namespace

QVariantList ListSummary::newestItems() const {
  QVariantList items;
  for (const MediaItem& item : newest) items << QVariant::fromValue(item);
  return items;
}

ListShelf::ListShelf(QObject* parent) : QObject(parent) {
  const auto reload = [this] { detach(load()); };
  _gate.follow(Store::get(), {&Store::listsChanged, &Store::audienceChanged}, reload);
  _gate.follow(Remembered::get(), {&Remembered::changed}, reload);
  _gate.follow(I18n::get(), {&I18n::changed}, reload);
  reload();
}

QCoro::Task<> ListShelf::load() {
  const auto wanted = _turn.next();
  const QString sourceId = Store::get().sources().currentId();
  const QList<MediaList> lists = Store::get().lists().all();
  std::vector<ListSummary> rows;
  for (const MediaList& list : lists)
    rows.push_back(summaryOf(list, co_await Remembered::get().judged(list.items)));
  if (!wanted()) co_return;
  // Goes by what the cards can show, not by what is stored: a list that holds only live channels
  // counts as empty too.
  const bool areEmpty = std::ranges::all_of(rows, [](auto& row) { return row.newest.isEmpty(); });
  _lists.show(std::move(rows));

  Cards ideas;
  if (areEmpty) ideas = co_await TopTen::of(sourceId, MediaKind::vod, Audience::current());
  // Asked again because the top ten may have been waited for. When a list has titles, `ideas` is
  // still empty here, and showing it clears the earlier suggestions.
  if (wanted()) _ideas.show(ideas);
}

void ListShelf::open(int row) { Pages::get().push("list_detail", {{"listId", _lists.at(row).id}}); }

void ListShelf::showMenu(int row) {
  // The row holds only a summary, so the full list is looked up by its id; if it has gone from the
  // store meanwhile, no menu opens.
  for (const MediaList& list : Store::get().lists().all())
    if (list.id == _lists.at(row).id) detach(showListMenu(list));
}

void ListShelf::create() { detach(askForNewList()); }

void ListShelf::importFile() { detach(importListFile()); }
