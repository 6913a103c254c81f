#pragma once

#include <QHash>

#include "peers/services/backend_service.h"

/// The stars that the backend's users give. Strangers have rated two titles in three.
class Ratings final : public BackendService {
public:
  Ratings() : BackendService({"/rating"}) {}

private:
  ServedReply reply(const QString& path, const ServedRequest& request) override;
  /// Empty for a title that nobody has rated.
  QJsonObject summary(const QString& title) const;

  QHash<QString, QHash<QString, int>> _stars; ///< by title and profile
};
