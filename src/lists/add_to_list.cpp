/*
 * Builds the sheet that ticks a title on or off the lists, and holds the naming, creating and
 * toggling that other menus and pages share. A tap on a list leads straight to the toggle; the
 * last row asks for a name first, creates the list and then toggles the title on it. Failed saves
 * end in the same toast, so callers needn't report them again.
 */
#include "lists/add_to_list.h"

#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QString addToListText() { return I18n::l("Ajouter à une liste", "Add to a list"); }

QCoro::Task<> addToNewList(MediaItem item) {
  // The list has just been created without items, so toggling puts the title on it. A cancelled or
  // failed creation leaves nothing to toggle.
  if (const auto list = co_await askForNewList()) co_await toggleOnList(list->id, item);
}

Menu listsMenu(const MediaItem& item) {
  const CustomLists& lists = Store::get().lists();
  Menu menu{.title = addToListText(), .subtitle = item.cardTitle(), .closeButton = true};
  for (const MediaList& list : lists.all())
    menu.rows.push_back(
        {{.code = "list " + list.id,
          .icon = lists.contains(list.id, item) ? "check_box-fill" : "check_box_outline_blank",
          .text = listTitle(list),
          .value = QString::number(list.items.size()),
          .stays = true},
         [id = list.id, item] { return toggleOnList(id, item); }});
  menu.rows.push_back(
      {{.code = "new", .icon = "add", .text = I18n::l("Nouvelle liste", "New list"), .stays = true},
       [item] { return addToNewList(item); }});
  return menu;
}

} // namespace

QCoro::Task<> showAddToListSheet(MediaItem item) {
  // Passes a function that builds the menu, not a finished menu, so that ticks and counts can be
  // read from the store anew while the sheet is open. The item is captured by value because it
  // must outlive this call.
  return openMenu([item] { return listsMenu(item); });
}

MenuRow addToListRow(const MediaItem& item) {
  return {{.icon = "playlist_add", .text = addToListText()},
          [item] { return showAddToListSheet(item); }};
}

QString listName(const MediaList& list) {
  return list.id == MediaList::sharedId && list.updatedAt == 0
             ? I18n::l("À voir ensemble", "Watch together")
             : list.name;
}

// Trimming removes the space that is left over when the emoji or the name is empty.
QString listTitle(const MediaList& list) { return (list.emoji + u' ' + listName(list)).trimmed(); }

QCoro::Task<> toggleOnList(QString listId, MediaItem item) {
  if (!co_await Store::get().lists().toggle(listId, item)) tellListUnsaved();
}

QCoro::Task<std::optional<MediaList>> askForNewList() {
  const auto name = co_await promptText({.title = I18n::l("Nouvelle liste", "New list"),
                                         .hint = I18n::l("Nom de la liste", "Name of the list"),
                                         .yes = I18n::l("Créer", "Create"),
                                         .maxLength = 40});
  // A name of blanks counts as cancelling: no list is made and no toast appears.
  if (!name || name->trimmed().isEmpty()) co_return std::nullopt;
  const auto list = co_await Store::get().lists().create(name->trimmed(), {});
  if (list) co_return *list;
  tellListUnsaved();
  co_return std::nullopt;
}

void tellListUnsaved() {
  showToast(I18n::l("La liste n'a pas pu être enregistrée.", "The list could not be saved."));
}
