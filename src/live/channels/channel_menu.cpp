/*
 * Builds a channel's quick menu and carries out what is chosen in it. `show` collects the rows:
 * numbering only for a favourite in the favourites list, renaming and hiding only outside a
 * children's profile. Simple rows act on the store or the open list directly, while the others
 * return a task that asks the user first. Since the list can change while a menu or dialog is
 * open, places are looked up when an entry is carried out, not when its row is made.
 */
#include "live/channels/channel_menu.h"

#include "arranger/category_arranger.h"
#include "live/channels/channel_sheets.h"
#include "live/live_tv.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

Arrangements& arrangements() { return Store::get().arrangements(); }

} // namespace

QCoro::Task<> ChannelMenu::show(MediaItem channel) {
  const bool isFavorite = Store::get().favorites().contains(channel);
  MenuRows rows{{{.icon = isFavorite ? "favorite-fill" : "favorite",
                  .text = isFavorite ? I18n::l("Retirer des favoris", "Remove from favorites")
                                     : I18n::l("Ajouter aux favoris", "Add to favorites")},
                 [=] { Store::get().favorites().toggle(channel); }}};
  // A number is the channel's place among the favourites, so it can be changed only where that
  // list is open and holds the channel.
  if (_live.channels()->isFavorites() && isFavorite) addNumbering(rows, channel);
  rows.push_back({{.icon = "playlist_add",
                   .text = I18n::l("Groupes de chaînes…", "Channel groups…"),
                   .subtitle = I18n::l("Tes propres listes (Sport, Enfants…)",
                                       "Your own lists (Sports, Kids…)")},
                  [=, this] { return showGroupsSheet(channel, _life.now()); }});
  if (!Store::get().profiles().currentIsKids()) addArranging(rows, channel);
  addGuide(rows, channel);
  return openMenu({.title = arrangements().channelName(channel), .rows = rows}, _life.now());
}

void ChannelMenu::addNumbering(MenuRows& rows, const MediaItem& channel) {
  // The rows capture `list` by reference. That refers to the list itself, not to this local name,
  // so it holds after the return, as long as `_live` keeps its list.
  ChannelList& list = *_live.channels();
  rows.push_back({{.icon = "format_list_numbered",
                   .text = I18n::l("Changer son numéro…", "Change its number…"),
                   .subtitle = I18n::l("Le numéro à taper pour zapper dessus",
                                       "The number to type to zap to it")},
                  [=, this] { return renumber(channel); }});
  // Should the channel have left the list by then, `placeOf` gives -1 and `moveFavorite` does
  // nothing.
  rows.push_back(
      {{.icon = "vertical_align_top", .text = I18n::l("Mettre en n° 1", "Make it number 1")},
       [=, &list] { list.moveFavorite(list.placeOf(channel.id), 0); }});
  rows.push_back(
      {{.icon = "arrow_downward", .text = I18n::l("Descendre d'une place", "Move down one place")},
       [=, &list] {
         const int place = list.placeOf(channel.id);
         // For the last channel nothing happens: in a list of five, 4 + 1 is brought back to 4,
         // the place it already has.
         list.moveFavorite(place, place + 1);
       }});
}

void ChannelMenu::addArranging(MenuRows& rows, const MediaItem& channel) {
  rows.push_back({{.icon = "edit", .text = I18n::l("Renommer la chaîne…", "Rename channel…")},
                  [=, this] { return rename(channel); }});
  // Offered only where a name of the user's own is stored. The subtitle shows the provider's name,
  // and choosing the row passes an empty name.
  if (arrangements().channelPrefs().names().contains(channel.id))
    rows.push_back({{.icon = "undo",
                     .text = I18n::l("Reprendre le nom d’origine", "Use the original name"),
                     .subtitle = channel.name},
                    [=] { arrangements().renameChannel(channel, {}); }});
  rows.push_back({{.icon = "visibility_off",
                   .text = I18n::l("Masquer la chaîne", "Hide channel"),
                   .subtitle = I18n::l("Elle revient depuis « Organiser les catégories ».",
                                       "It comes back from \"Organize categories\".")},
                  [=, this] { hide(channel); }});
}

void ChannelMenu::addGuide(MenuRows& rows, const MediaItem& channel) {
  rows.push_back(
      {{.icon = "history",
        .text = I18n::l("Replay", "Replay"),
        .subtitle = channel.hasArchive ? I18n::l("Disponible via le guide de cette chaîne.",
                                                 "Available through this channel’s guide.")
                                       : I18n::l("Le replay n’est pas proposé pour cette chaîne.",
                                                 "Replay is not available for this channel."),
        .info = true}});
  // Zero gets a text without a number. A shift of 60 minutes reads "+1h", one of -120 reads "-2h".
  const int shift = Store::get().channels().epgShiftMinutes(channel.id);
  rows.push_back(
      {{.icon = "schedule",
        .text = shift == 0 ? I18n::l("Décalage du guide TV", "Guide time shift")
                           : I18n::l("Décalage du guide TV : %1h", "Guide time shift: %1h")
                                 .arg(shiftHours(shift)),
        .subtitle = I18n::l("Si les horaires EPG de cette chaîne sont décalés",
                            "When this channel's EPG times run off")},
       [=, this] { return showShiftSheet(channel, _life.now()); }});
}

QCoro::Task<> ChannelMenu::rename(MediaItem channel) {
  const auto alive = _life.now();
  const auto name = co_await askArrangedName(arrangements().channelName(channel),
                                             I18n::l("Nom de la chaîne", "Channel name"));
  // No name comes back when the dialog is left without an answer; the old one then stays.
  if (name && alive()) arrangements().renameChannel(channel, *name);
}

QCoro::Task<> ChannelMenu::renumber(MediaItem channel) {
  const auto alive = _life.now();
  ChannelList& list = *_live.channels();
  const auto typed = co_await promptText(
      {.title = arrangements().channelName(channel),
       .value = QString::number(list.placeOf(channel.id) + 1),
       .hint = I18n::l("Numéro (1 à %1)", "Number (1 to %1)").arg(list.visible().size()),
       .maxLength = TypedChannelNumber::mostDigits,
       .digitsOnly = true});
  // Cancelled, empty and unreadable input all become 0 and change nothing. Numbers start at 1 and
  // places at 0, hence the 1 added above and taken off below. A 99 typed in a list of 20 becomes
  // 98, which `moveFavorite` brings back to 19, the last place.
  const int number = typed.value_or(QString()).toInt();
  if (number > 0 && alive()) list.moveFavorite(list.placeOf(channel.id), number - 1);
}

void ChannelMenu::hide(const MediaItem& channel) {
  ChannelList& list = *_live.channels();
  // Read before anything is hidden, for afterwards the channel has no place any more.
  const int place = list.placeOf(channel.id);
  arrangements().hideChannel(channel);
  _live.leaveChannels();
  // Takes the channel out of the open list at once. If the store's change has already done so,
  // `removeIf` finds nothing and leaves the list as it is.
  list.removeIf([&](const MediaItem& other) { return other.id == channel.id; });
  // The next channel has moved up into the free place, so the focus keeps its number. After the
  // last of ten, place 9, it goes to 8. An emptied list gets no focus.
  if (place >= 0 && !list.visible().isEmpty())
    emit _live.channelFocusWanted(std::min(place, int(list.visible().size()) - 1));
}
