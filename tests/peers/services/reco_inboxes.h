#pragma once

#include "peers/services/backend_service.h"

/// Recommendations between the backend's accounts. Any token is an account here, and its address
/// is the token followed by "@example.com".
class RecoInboxes final : public BackendService {
public:
  RecoInboxes() : BackendService({"/reco/"}) {}

private:
  ServedReply reply(const QString& path, const ServedRequest& request) override;

  QHash<QString, QList<QJsonObject>> _inboxes; ///< by address
  int _lastId = 0;
};
