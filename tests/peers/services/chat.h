#pragma once

#include "peers/services/backend_service.h"

/// The backend's language model. It retells the episode summaries that it is given, names titles of
/// the household when it is asked for a list, and else invents a plot.
class Chat final : public BackendService {
public:
  explicit Chat(const DemoHousehold& household)
      : BackendService({"/ai/chat"}), _household(household) {}

private:
  ServedReply reply(const QString& path, const ServedRequest& request) override;
  QString titlesFor(const QString& wish) const;

  const DemoHousehold& _household;
};
