#pragma once

#include "peers/services/service.h"

/// The public sports-data service. League L (from 0) has the teams 10 L + 1 … 10 L + 8; team 1's
/// first match began half an hour before the peers did, and "Zephra Sport" shows it. The free key
/// sees football alone, and five lines of a table; an unknown key gets 400.
class SportsData final : public Service {
public:
  static inline const QString premiumKey = QStringLiteral("740219");
  static QString teamName(int id);
  static QString sportOf(int teamId);

  explicit SportsData(const DemoProvider& provider);

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  QJsonObject reply(const QString& endpoint, const ServedRequest& request, bool isFree) const;
  QJsonObject event(int id) const;
  QJsonValue events(int league, int team) const;
  QJsonArray table(int league, int rows) const;
  QJsonValue teamsNamed(const QString& text) const;

  const DemoProvider& _provider;
  QDateTime _firstKickoff;
};
