#pragma once

#include "peers/services/backend_service.h"

#include <QSet>

/// The backend's ranking, with a few strangers on it. A title counts once for a device.
class Leaderboard final : public BackendService {
public:
  Leaderboard() : BackendService({"/rank/"}) {}

private:
  struct Viewer {
    QString device;
    QString name;
    int movies = 0;
    int episodes = 0;
    QSet<QString> counted{};

    int points() const { return 10 * movies + 5 * episodes; }
  };

  ServedReply reply(const QString& path, const ServedRequest& request) override;
  ServedReply count(const QJsonObject& report);
  ServedReply standingOf(const QString& device) const;

  /// The best first.
  QList<Viewer> _viewers{{"a", "Odile", 402, 260}, {"b", "Bram", 180, 301}, {"c", "Noor", 96, 120},
                         {"d", "", 41, 66},        {"e", "Teo", 12, 19},    {"f", "Ines", 0, 1}};
};
