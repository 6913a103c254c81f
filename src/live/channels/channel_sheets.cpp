#include "live/channels/channel_sheets.h"

#include "base/waiting.h"
#include "guide/channel_guide.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/sheet.h"
#include "ui/texts/i18n.h"

#include <QPointer>

namespace {

const QString newGroup = u"+"_qs;

QString cleanNameOf(const MediaItem& channel) {
  return Quality::cleanTitle(Store::get().arrangements().channelName(channel));
}

Sheet groupsSheetOf(const MediaItem& channel) {
  const QList<LiveGroup> groups = Store::get().channels().groups();
  Sheet sheet{.title = I18n::l("Groupes de « %1 »", "Groups for \"%1\"").arg(cleanNameOf(channel))};
  if (groups.isEmpty())
    sheet.subtitle = I18n::l("Aucun groupe pour l'instant — crée le premier.",
                             "No groups yet — create the first one.");
  for (const LiveGroup& group : groups) {
    const bool holdsIt = std::ranges::count(group.channels, channel.id, &MediaItem::id) > 0;
    sheet.rows.push_back(
        {.code = group.id,
         .icon = holdsIt ? "check_box-fill" : "check_box_outline_blank",
         .text = group.name,
         .subtitle = group.channels.size() == 1
                         ? I18n::l("1 chaîne", "1 channel")
                         : I18n::l("%1 chaînes", "%1 channels").arg(group.channels.size()),
         .stays = true});
  }
  sheet.rows.push_back({.code = newGroup,
                        .icon = "add",
                        .text = I18n::l("Nouveau groupe…", "New group…"),
                        .stays = true});
  return sheet;
}

QCoro::Task<> toggleInGroup(QString groupId, MediaItem channel, QPointer<SheetPanel> panel,
                            std::function<bool()> wanted) {
  ChannelData& data = Store::get().channels();
  if (groupId == newGroup) {
    const auto typed = co_await promptText(
        {.title = I18n::l("Nom du groupe", "Group name"), .hint = I18n::l("Sport", "Sports")});
    const QString name = typed.value_or(QString()).trimmed();
    if (name.isEmpty() || !wanted()) co_return;
    groupId = data.createGroup(name).id;
  }
  data.toggleInGroup(groupId, channel);
  if (panel) panel->show(groupsSheetOf(channel));
}

} // namespace

void showGroupsSheet(const MediaItem& channel, std::function<bool()> wanted) {
  SheetPanel* panel = openSheet(groupsSheetOf(channel));
  if (!panel) return;
  QObject::connect(panel, &SheetPanel::chosen, panel, [=](const QString& groupId) {
    if (wanted()) detach(toggleInGroup(groupId, channel, panel, wanted));
  });
}

QCoro::Task<> showShiftSheet(MediaItem channel, std::function<bool()> wanted) {
  const int current = Store::get().channels().epgShiftMinutes(channel.id);
  Sheet sheet{.title =
                  I18n::l("Décalage du guide — %1", "Guide shift — %1").arg(cleanNameOf(channel)),
              .focus = QString::number(current)};
  for (const int minutes : {-120, -60, 0, 60, 120})
    sheet.rows.push_back(
        {.code = QString::number(minutes),
         .icon = minutes == current ? "radio_button_checked" : "radio_button_unchecked",
         .text =
             minutes == 0 ? I18n::l("Aucun décalage", "No shift") : shiftHours(minutes) + " h"});
  const QString code = co_await showSheet(sheet);
  if (!code.isEmpty() && wanted()) ChannelGuide::get().setShift(channel.id, code.toInt());
}

QString shiftHours(int minutes) {
  return (minutes > 0 ? u"+"_qs : QString()) + QString::number(minutes / 60);
}
