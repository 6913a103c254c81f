/*
 * Runs the menus of the category column and repairs the selection and the focus afterwards. Each
 * action opens a dialog, waits for the answer and then checks that its owner still exists before
 * it touches the live screen again. When the selected category or group goes away, another entry
 * is selected in its place, so that the channel list doesn't stay on something that can no longer
 * be reached.
 */
#include "live/categories/category_menus.h"

#include "arranger/category_arranger.h"
#include "live/live_tv.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

ChannelPrefs channelPrefs() { return Store::get().arrangements().channelPrefs(); }

/// Lists what is `hidden` now, so that a channel that is shown again keeps its row.
OrganizerSection sectionOf(const ChannelPrefs::Names& hidden) {
  // The rows come from the names captured at the start, but tick and name are read from the
  // current preferences. If A and B were hidden and A is shown again, both rows stay and only A's
  // tick changes. A custom name comes before the one stored when the channel was hidden.
  const auto entries = [hidden] {
    const ChannelPrefs prefs = channelPrefs();
    std::vector<OrganizerSection::Entry> rows;
    for (const QString& id : hidden.ids())
      rows.push_back({id, prefs.names().value(id, hidden.value(id)), !prefs.hidden().contains(id)});
    return rows;
  };
  // Asks for the current state on each press, so the same row can hide and show a channel
  // repeatedly. The channel is rebuilt from its id and its captured name.
  const auto toggle = [hidden](const QString& id) {
    Arrangements& arrangements = Store::get().arrangements();
    const MediaItem channel{.kind = MediaKind::live, .id = id, .name = hidden.value(id)};
    if (channelPrefs().isHidden(channel))
      arrangements.showChannel(id);
    else
      arrangements.hideChannel(channel);
  };
  return {I18n::l("Chaînes masquées", "Hidden channels"), entries, toggle};
}

/// The key of the category at that place, or of the last one.
QString keyNear(const QList<Category>& categories, qsizetype place) {
  if (categories.isEmpty()) return CategoryKey::all;
  // With three categories and the last one hidden, place 2 is past the end of the two that remain,
  // so it becomes 1.
  return categories.at(std::min(place, categories.size() - 1)).id;
}

} // namespace

QCoro::Task<> CategoryMenus::showMenu(QString categoryId) {
  const auto alive = _life.now();
  const ArrangedCategories categories = _live.categories()->arranged();
  // Noted before the menu opens, because a hidden category can no longer be found among the
  // visible ones.
  const int place = placeOfCategory(categories.visible(), categoryId);
  const CategoryAction action = co_await showCategoryMenu(
      categories, {categoryId, {}},
      I18n::l("Ses chaînes quittent aussi « Toutes les chaînes » et la recherche.",
              "Its channels also leave \"All channels\" and search."),
      alive);
  // The owner may have been destroyed while the menu was open, and `_live` and the methods below
  // belong to it.
  if (!alive()) co_return;
  if (action == CategoryAction::Hide) closeGap(categoryId, place);
  if (action == CategoryAction::Organize) co_await organize();
}

// Once the category is gone, its old place belongs to the one that followed it. The selection
// moves only if the hidden category was selected, but the focus moves in either case, because its
// row has disappeared.
void CategoryMenus::closeGap(const QString& hiddenId, int place) {
  const QString neighbour = keyNear(_live.categories()->arranged().visible(), place);
  if (_live.channels()->category() == hiddenId) _live.select(neighbour);
  emit _live.categoryFocusWanted(neighbour);
}

QCoro::Task<> CategoryMenus::offerToDeleteGroup(QString key) {
  const auto alive = _life.now();
  const QList<LiveGroup> groups = Store::get().channels().groups();
  // Takes the prefix off the key to get the store's own id. `groups` is a local copy, so the
  // iterator stays valid while the user is being asked, even if the store's groups change.
  const auto group =
      std::ranges::find(groups, key.mid(CategoryKey::groupPrefix.size()), &LiveGroup::id);
  if (group == groups.end()) co_return;
  const bool agreed =
      co_await confirm({.title = I18n::l("Supprimer « %1 » ?", "Delete \"%1\"?").arg(group->name),
                        .text = I18n::l("Le groupe disparaît — les chaînes ne sont pas touchées.",
                                        "The group goes away — channels are untouched."),
                        .yes = I18n::l("Supprimer", "Delete"),
                        .danger = true});
  if (!agreed || !alive()) co_return;
  Store::get().channels().deleteGroup(group->id);
  // Deleting a group that isn't selected leaves the selection and the focus alone. Otherwise
  // Favourites takes over, an entry that the column always has.
  if (_live.channels()->category() != key) co_return;
  _live.select(CategoryKey::favorites);
  emit _live.channelFocusWanted(0);
}

QCoro::Task<> CategoryMenus::organize() {
  const auto alive = _life.now();
  const ArrangedCategories categories = _live.categories()->arranged();
  co_await showCategoryOrganizer(
      categories,
      I18n::l("Pour cette liste de chaînes. OK montre ou masque une catégorie, le crayon la "
              "renomme, les flèches la déplacent.",
              "For this playlist. OK shows or hides a category, the pencil renames it, the arrows "
              "move it."),
      sectionOf(channelPrefs().hidden()));
  if (!alive()) co_return;

  if (categories.hiddenIds().contains(_live.channels()->category()))
    _live.select(keyNear(categories.visible(), 0));
  // The focus goes back to the entry that opens the organiser.
  emit _live.categoryFocusWanted(CategoryKey::organize);
}
