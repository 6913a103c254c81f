/*
 * Registers the page of a single list and keeps its cards, title and empty state in step with the
 * store. Setting the id, or a change of the lists, the audience or the remembered titles, starts a
 * new read. The read publishes everything together after its one wait, unless its turn has passed
 * by then.
 */
#include "lists/list_detail.h"

#include "cards/card_actions.h"
#include "catalog/remembered.h"
#include "lists/add_to_list.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

void addListsPages(Pages& pages) { pages.add("list_detail", "Tavlo.Lists", "ListDetailScreen"); }

ListDetail::ListDetail(QObject* parent) : QObject(parent) {
  // Nothing is read yet, as the id only comes with setListId.
  const auto reload = [this] { detach(read()); };
  connect(&Store::get(), &Store::listsChanged, this, reload);
  connect(&Store::get(), &Store::audienceChanged, this, reload);
  connect(&Remembered::get(), &Remembered::changed, this, reload);
}

void ListDetail::setListId(const QString& id) {
  _listId = id;
  detach(read());
}

QCoro::Task<> ListDetail::read() {
  const auto wanted = _reading.next();
  const QList<MediaList> lists = Store::get().lists().all();
  const auto found = std::ranges::find(lists, _listId, &MediaList::id);
  // An id that isn't found, such as that of a deleted list, gives an empty list, so the old cards
  // are cleared.
  const MediaList list = found == lists.end() ? MediaList() : *found;
  const auto items = co_await Remembered::get().judged(list.items);
  if (!wanted()) co_return;
  std::vector<TitleCard> cards;
  for (const MediaItem& item : items)
    if (item.kind != MediaKind::live) cards.push_back(TitleCard::ofList(item));
  _cards.show(std::move(cards));
  _title = listTitle(list);
  // Counts the cards and not the stored items: a list with nothing but live channels is empty
  // here.
  _isEmpty = _cards.count() == 0;
  emit changed();
}

void ListDetail::showMenu(const TitleCard& card) {
  // Taken by value, since the menu's callbacks run after this call has returned.
  const MediaItem item = card.item();
  detach(openMenu(
      {.title = card.title(),
       .rows = {{{.icon = "open_in_new", .text = I18n::l("Ouvrir la fiche", "Open details")},
                 [card] { CardActions::open(card); }},
                {{.icon = "delete", .text = I18n::l("Retirer de la liste", "Remove from the list")},
                 [id = _listId, item] { return toggleOnList(id, item); }}}},
      _life.now()));
}
