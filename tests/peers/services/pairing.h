#pragma once

#include "peers/services/backend.h"

/// Hands a source from a phone to a television. A code lasts ten minutes, and gives its source
/// once. The phone's side is "/desk/pair".
class Pairing final : public Service {
public:
  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  struct Slot {
    std::chrono::milliseconds expiresAt;
    QJsonObject source;
  };

  QHash<QString, Slot> _slots; ///< by code
  int _count = 0;
};
