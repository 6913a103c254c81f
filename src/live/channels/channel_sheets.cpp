/*
 * Makes the sheets for a channel's groups and for its guide shift. The group sheet is handed to
 * `openMenu` as a function that reads the store, so ticks and counts can be renewed while it stays
 * open; the shift sheet is built once. `wanted` travels along with both, and is asked again after
 * the dialog for a new group's name.
 */
#include "live/channels/channel_sheets.h"

#include "base/waiting.h"
#include "guide/channel_guide.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/texts/i18n.h"

namespace {

QString cleanNameOf(const MediaItem& channel) {
  return Quality::cleanTitle(Store::get().arrangements().channelName(channel));
}

QCoro::Task<> putIntoNewGroup(MediaItem channel, std::function<bool()> wanted) {
  const auto typed = co_await promptText(
      {.title = I18n::l("Nom du groupe", "Group name"), .hint = I18n::l("Sport", "Sports")});
  // A cancelled dialog and a name of blanks both end up empty, and no group is made.
  const QString name = typed.value_or(QString()).trimmed();
  if (name.isEmpty() || !wanted()) co_return;
  ChannelData& data = Store::get().channels();
  // The toggle needs the id of the group, so the group is created first. The channel then goes
  // into it by the same call that the rows use.
  data.toggleInGroup(data.createGroup(name).id, channel);
}

Menu groupsMenuOf(const MediaItem& channel, const std::function<bool()>& wanted) {
  const QList<LiveGroup> groups = Store::get().channels().groups();
  Menu menu{.title = I18n::l("Groupes de « %1 »", "Groups for \"%1\"").arg(cleanNameOf(channel))};
  if (groups.isEmpty())
    menu.subtitle = I18n::l("Aucun groupe pour l'instant — crée le premier.",
                            "No groups yet — create the first one.");
  for (const LiveGroup& group : groups) {
    const bool holdsIt = std::ranges::count(group.channels, channel.id, &MediaItem::id) > 0;
    menu.rows.push_back(
        {{.code = group.id,
          .icon = holdsIt ? "check_box-fill" : "check_box_outline_blank",
          .text = group.name,
          .subtitle = I18n::counted(group.channels.size(), I18n::l("%1 chaîne", "%1 channel"),
                                    I18n::l("%1 chaînes", "%1 channels")),
          .stays = true},
         [channel, id = group.id] { Store::get().channels().toggleInGroup(id, channel); }});
  }
  menu.rows.push_back({{.code = "new",
                        .icon = "add",
                        .text = I18n::l("Nouveau groupe…", "New group…"),
                        .stays = true},
                       [=] { return putIntoNewGroup(channel, wanted); }});
  return menu;
}

} // namespace

QCoro::Task<> showGroupsSheet(MediaItem channel, std::function<bool()> wanted) {
  return openMenu([=] { return groupsMenuOf(channel, wanted); }, wanted);
}

QCoro::Task<> showShiftSheet(MediaItem channel, std::function<bool()> wanted) {
  const int current = Store::get().channels().epgShiftMinutes(channel.id);
  Menu menu{.title =
                I18n::l("Décalage du guide — %1", "Guide shift — %1").arg(cleanNameOf(channel))};
  // The row equal to the stored shift is marked. A stored value outside these five, such as 90,
  // leaves all of them unmarked.
  for (const int minutes : {-120, -60, 0, 60, 120})
    menu.rows.push_back(radioRow(
        {.text = minutes == 0 ? I18n::l("Aucun décalage", "No shift") : shiftHours(minutes) + " h"},
        minutes == current, [=] { ChannelGuide::get().setShift(channel, minutes); }));
  return openMenu(menu, wanted);
}

QString shiftHours(int minutes) {
  // Whole hours only, as the division drops the rest: 90 gives "+1". A minus comes with the number
  // itself, and 0 has no sign.
  return (minutes > 0 ? u"+"_qs : QString()) + QString::number(minutes / 60);
}
