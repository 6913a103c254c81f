#pragma once

#include <QHash>

#include "peers/habits.h"
#include "peers/services/lines.h"
#include "peers/services/panel_ids.h"
#include "peers/services/service.h"

/// An Xtream-style panel: "/player_api.php". A series' episodes come in one of the shapes that
/// panels use, by its place in the list: seasons of arrays, seasons of objects, one array, the
/// first shape as JSON text, and an array of arrays. "/desk/subscriptions?clip=30&lists=empty" ends
/// all subscriptions, and the same address without a query renews them: see `Lapse`.
class Panel final : public Service {
public:
  Panel(const DemoProvider& provider, Lines& lines, const PanelIds& ids)
      : _provider(provider), _lines(lines), _ids(ids) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

  void setHabits(PanelHabits habits);
  PanelHabits habits() const { return _habits; }

private:
  ServedReply atTheDesk(const ServedRequest& request);
  QJsonObject accountInfo(Account account) const;
  static QJsonObject serverInfo(Account account);
  /// Empty for an action that names no list.
  QByteArray list(const QString& action, int category) const;
  QJsonObject channelRow(const DemoHousehold::Channel& channel, int number) const;
  QJsonObject filmRow(const DemoHousehold::Title& film, int number) const;
  QJsonObject seriesRow(const DemoHousehold::Title& series, int number) const;
  QJsonObject titleInfo(const DemoHousehold::Title& title) const;
  QJsonObject filmInfo(int id) const;
  QJsonObject seriesInfo(int id) const;
  QJsonObject guide(int channelId, std::optional<int> limit) const;

  /// The array of the items in a category, or of all for category 0.
  template <class Item>
  QByteArray rows(const QList<Item>& items, const QList<DemoHousehold::Category>& categories,
                  int category, QJsonObject (Panel::*rowOf)(const Item&, int) const) const;
  /// Adds what a row's own categories are called here.
  void tellCategories(QJsonObject& row, const QList<int>& ids) const;

  const DemoProvider& _provider;
  Lines& _lines;
  const PanelIds& _ids;
  PanelHabits _habits;
  /// A long list is written once, so that measurements don't wait for the panel.
  QHash<std::pair<QString, int>, QByteArray> _lists;
};
